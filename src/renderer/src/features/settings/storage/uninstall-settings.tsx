/*
 * Scans this computer for what the application stored, lists it with sizes and opens the dialog
 * that removes it. UninstallSettings decides whether there is anything to offer, and Uninstall
 * runs the scan and holds the two choices: whether shared models go too, and whether the dialog is
 * open. List, total and dialog all work from the same scan result, and the total and the dialog
 * apply the same includeModels, so they agree on what goes.
 */
import { useQuery } from '@tanstack/react-query';
import { Database, Folder, KeyRound, Package, ScrollText, Trash2, type LucideIcon } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { isBackendSettled } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import type { UninstallTarget } from '#shared/wire/maintenance.ts';
import { FolderPath } from './folder-path.tsx';
import { chosenTargets, uninstallBytes } from './uninstall-bytes.ts';
import { UninstallDialog } from './uninstall-dialog.tsx';

/**
 * Typed over each key of a target, so a new kind of target does not compile until it has an icon
 * here.
 */
const ICONS: Record<UninstallTarget['key'], LucideIcon> = {
  data: Folder,
  env: Package,
  logs: ScrollText,
  userenv: KeyRound,
  models: Database,
};

/** For whoever leaves: everything that was stored on this computer, and one button that removes it. */
export function UninstallSettings() {
  const { t } = useTranslation();
  const { remote } = useBackendStatus();
  // Scanning and removing both need the bridge. Leaving here without one is what allows Uninstall
  // to use getBridge()! further down.
  if (!getBridge()) return null;
  return (
    <SettingsSection title={t('settings.uninstall')} icon={<Trash2 />}>
      {remote ? <p className="px-4 py-3 text-muted-foreground">{t('settings.uninstall_remote')}</p> : <Uninstall />}
    </SettingsSection>
  );
}

/**
 * Mounted only for a local backend, so the scan never starts while a remote one is in use.
 */
function Uninstall() {
  const { t } = useTranslation();
  const { stage } = useBackendStatus();
  // Off at first: shared models are removed only if somebody ticks the box.
  const [includeModels, setIncludeModels] = useState(false);
  const [asking, setAsking] = useState(false);
  const {
    data: targets = [],
    isError,
    refetch,
  } = useQuery({
    queryKey: queryKeys.uninstallScan,
    // Waits for isBackendSettled, and until then targets is the empty list, which keeps the button
    // disabled.
    queryFn: () => getBridge()!.maintenance.scanUninstall(),
    // Of a backend that won't start the host knows the folders by itself.
    enabled: isBackendSettled(stage),
  });
  // Folders that do not exist are neither listed nor counted.
  const present = targets.filter(({ exists }) => exists);
  // Only a shared models folder gets the checkbox. One that is not shared stands among the plain
  // rows and goes in any case.
  const sharedModels = present.find(({ key, shared }) => key === 'models' && shared);
  // Gives the count beside the total. With 2 GB of data and 8 GB of shared models lying elsewhere,
  // it is 1 folder and 2 GB unticked, 2 folders and 10 GB ticked. A nested folder raises the count
  // but not the size.
  const chosen = chosenTargets(targets, includeModels);

  return (
    <>
      <p className="px-4 py-3 text-muted-foreground">{t('settings.uninstall_body')}</p>
      {isError && <SettingsRetry onRetry={refetch} />}
      {present.length > 0 && (
        <ul className="px-4 py-2">
          {present
            .filter(({ shared }) => !shared)
            .map((target) => (
              <li key={target.path}>
                <TargetRow target={target} label={t(`settings.uninstall_target_${target.key}`)} />
              </li>
            ))}
          {sharedModels && (
            <li>
              <TargetRow
                target={sharedModels}
                label={t('settings.uninstall_target_models')}
                note={t('settings.uninstall_models_caveat')}
              >
                <Checkbox checked={includeModels} onCheckedChange={(checked) => setIncludeModels(checked)} />
              </TargetRow>
            </li>
          )}
        </ul>
      )}
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 px-4 py-3">
        <p className="text-xs text-muted-foreground tabular-nums">
          {t('settings.uninstall_total', {
            count: chosen.length,
            size: fmtBytes(uninstallBytes(targets, includeModels)),
          })}
        </p>
        <Button variant="destructive" disabled={isError || present.length === 0} onClick={() => setAsking(true)}>
          <Trash2 aria-hidden />
          {t('settings.uninstall')}
        </Button>
      </div>
      {asking && <UninstallDialog targets={targets} includeModels={includeModels} onClose={() => setAsking(false)} />}
    </>
  );
}

interface TargetRowProps {
  target: UninstallTarget;
  label: string;
  /**
   * A remark beside the label, used for the caveat on shared models.
   */
  note?: string;
  /** What to choose it with. */
  children?: ReactNode;
}

function TargetRow({ target, label, note, children }: TargetRowProps) {
  const Icon = ICONS[target.key];
  // With a control inside, the row is a label, so a click anywhere on it toggles the checkbox.
  // Without one there is nothing to label, and a div does.
  const Row = children ? 'label' : 'div';
  return (
    <Row className="flex items-center gap-2.5 py-1.5">
      {children}
      <Icon aria-hidden className={target.shared ? 'text-warning-foreground' : 'text-icon-muted'} />
      <div className="min-w-0 flex-1">
        <p>
          {label}
          {note && <span className="ms-2 text-xs text-muted-foreground">{note}</span>}
        </p>
        <div className="text-xs text-muted-foreground">
          <FolderPath path={target.path} />
        </div>
      </div>
      <bdi className="shrink-0 text-muted-foreground tabular-nums">{fmtBytes(target.size_bytes)}</bdi>
    </Row>
  );
}
