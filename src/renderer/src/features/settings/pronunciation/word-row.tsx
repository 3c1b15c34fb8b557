/*
 * Draws one taught word as a settings row: the term and its replacement as the title, its type and
 * language scope as the description, then a switch and a remove button. The row keeps no state of
 * its own. Both controls only call back, and the switch goes on showing `word.enabled` until a
 * changed `word` comes in from above.
 */
import { TurningArrow } from '#page/components/turning-arrow.tsx';
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { Trash2 } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { EVERY_LANGUAGE, type TaughtWord } from '#shared/wire/taught-words.ts';
import { scopeOf } from './taught-words.ts';

interface WordRowProps {
  word: TaughtWord;
  busy: boolean;
  onEnable: (enabled: boolean) => void;
  onForget: () => void;
}

/**
 * The title's id, `pronunciation-` plus the word's id, is the one WordList looks up to pass on the
 * focus after a removal, so the two must change together. An empty replacement shows as a dash,
 * which leaves no arrow pointing at nothing.
 */
export function WordRow({ word, busy, onEnable, onForget }: WordRowProps) {
  const { t, i18n } = useTranslation();
  const { id, term, replacement, type, enabled } = word;
  const scope = scopeOf(word);
  return (
    <SettingsRow
      id={`pronunciation-${id}`}
      className="flex items-center justify-between"
      title={
        <span
          className={cn(
            'flex flex-wrap items-center gap-x-2 text-base wrap-anywhere',
            !enabled && 'font-normal text-muted-foreground',
          )}
        >
          <bdi>{term}</bdi>
          <TurningArrow />
          <bdi>{replacement || '—'}</bdi>
        </span>
      }
      description={joinFacts([
        t(`pronunciation.type_${type}`),
        scope === EVERY_LANGUAGE ? t('pronunciation.global') : languageLabel(scope, i18n.language),
      ])}
    >
      <Switch
        aria-label={t('pronunciation.enable_entry', { term })}
        checked={enabled}
        readOnly={busy}
        onCheckedChange={onEnable}
      />
      <IconTool label={t('pronunciation.remove', { term })} disabled={busy} onClick={onForget}>
        <Trash2 />
      </IconTool>
    </SettingsRow>
  );
}
