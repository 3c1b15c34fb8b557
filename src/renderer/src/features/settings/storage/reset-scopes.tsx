/*
 * Draws one checkbox for each scope, in the fixed order of the plan, with its size where it lies
 * on the disk. It keeps no state: the selection comes from the parent, and each click hands back a
 * whole new one.
 */
import {
  Archive,
  Boxes,
  Database,
  Folder,
  History,
  Palette,
  ScrollText,
  SlidersHorizontal,
  Wrench,
  type LucideIcon,
} from 'lucide-react';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import type { ResetScope, ResetScopeEntry } from '#shared/wire/maintenance.ts';
import { isDiskScope, SCOPE_ORDER } from './reset-plan.ts';

/**
 * The Record type demands an icon for each scope, so a new scope does not compile until it has one
 * here.
 */
const ICONS: Record<ResetScope, LucideIcon> = {
  ui_prefs: Palette,
  settings: SlidersHorizontal,
  history: History,
  content: Folder,
  engines: Boxes,
  tools: Wrench,
  models: Database,
  caches: Archive,
  logs: ScrollText,
};

interface ResetScopesProps {
  entries: readonly ResetScopeEntry[];
  selected: readonly ResetScope[];
  /**
   * Gets a new array, never the old one changed. A ticked scope goes to the end, so the order is
   * that of the clicks: with ui_prefs chosen, ticking settings gives both, which is again the
   * settings preset.
   */
  onSelect: (selected: readonly ResetScope[]) => void;
}

/** Each part by itself. */
export function ResetScopes({ entries, selected, onSelect }: ResetScopesProps) {
  const { t } = useTranslation();
  return (
    <ul className="pt-1">
      {SCOPE_ORDER.map((scope) => {
        const Icon = ICONS[scope];
        // May be undefined. A disk scope then counts as not existing: its box is disabled and its
        // size reads as 0 bytes.
        const entry = entries.find(({ key }) => key === scope);
        const chosen = selected.includes(scope);
        return (
          <li key={scope}>
            <label className="flex min-h-8 items-center gap-2.5">
              <Checkbox
                checked={chosen}
                disabled={isDiskScope(scope) && !entry?.exists}
                onCheckedChange={(checked) =>
                  onSelect(checked ? [...selected, scope] : selected.filter((other) => other !== scope))
                }
              />
              <Icon aria-hidden className="text-icon-muted" />
              <span className="min-w-0 flex-1">
                {t(`settings.reset_scope_${scope}`)}
                {entry?.shared && (
                  <span className="ms-2 text-xs text-muted-foreground">{t('settings.reset_models_shared')}</span>
                )}
              </span>
              {isDiskScope(scope) && (
                <bdi className="text-muted-foreground tabular-nums">{fmtBytes(entry?.size_bytes ?? 0)}</bdi>
              )}
            </label>
          </li>
        );
      })}
    </ul>
  );
}
