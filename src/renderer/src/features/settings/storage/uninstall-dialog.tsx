import { useState } from 'react';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { toast } from '#page/lib/toast.ts';
import type { UninstallTarget } from '#shared/wire/maintenance.ts';
import { maintenanceError } from './maintenance-error.ts';
import { RemovedList } from './removed-list.tsx';
import { isSameWord, TypedWord } from './typed-word.tsx';
import { chosenTargets, uninstallBytes } from './uninstall-bytes.ts';
import { WorkDialog } from './work-dialog.tsx';

interface UninstallDialogProps {
  targets: readonly UninstallTarget[];
  includeModels: boolean;
  onClose: () => void;
}

export function UninstallDialog({ targets, includeModels, onClose }: UninstallDialogProps) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const [busy, setBusy] = useState(false);
  const word = t('settings.uninstall_confirm_word');
  const models = includeModels && targets.find(({ key, shared }) => key === 'models' && shared);

  async function uninstall() {
    setBusy(true);
    try {
      // When this works, the application ends: nothing here becomes ready again.
      await getBridge()!.maintenance.purgeUninstall(includeModels);
    } catch (error) {
      toast.error(t('settings.uninstall_failed', { message: maintenanceError(t, error) }));
      setBusy(false);
    }
  }

  return (
    <WorkDialog
      open
      busy={busy}
      onClose={onClose}
      title={t('settings.uninstall_confirm_title')}
      description={t('settings.uninstall_confirm_body')}
      confirmLabel={t('settings.uninstall_confirm', { size: fmtBytes(uninstallBytes(targets, includeModels)) })}
      destructive
      disabled={!isSameWord(typed, word)}
      onConfirm={() => void uninstall()}
    >
      <RemovedList
        entries={chosenTargets(targets, includeModels).map(({ key, path, size_bytes }) => ({
          key: path,
          label: t(`settings.uninstall_target_${key}`),
          bytes: size_bytes,
        }))}
      />
      {models && (
        <Callout tone="error" title={t('settings.uninstall_models_warning', { size: fmtBytes(models.size_bytes) })} />
      )}
      <TypedWord
        prompt={t('settings.uninstall_type_to_confirm', { word })}
        value={typed}
        disabled={busy}
        onChange={setTyped}
      />
    </WorkDialog>
  );
}
