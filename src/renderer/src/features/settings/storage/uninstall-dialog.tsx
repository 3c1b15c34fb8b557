/*
 * Fills the RemovalDialog for an uninstall: the chosen folders, a warning for shared models, a
 * word to type and the total size. On confirming, only includeModels goes over the bridge, not the
 * list of paths shown here.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import type { UninstallTarget } from '#shared/wire/maintenance.ts';
import { RemovalDialog } from './removal-dialog.tsx';
import { chosenTargets, uninstallBytes } from './uninstall-bytes.ts';

interface UninstallDialogProps {
  targets: readonly UninstallTarget[];
  includeModels: boolean;
  onClose: () => void;
}

export function UninstallDialog({ targets, includeModels, onClose }: UninstallDialogProps) {
  const { t } = useTranslation();
  const word = t('settings.uninstall_confirm_word');
  // Each chosen folder gets its own row, but the button's total counts nested ones once: a 10 GB
  // folder with a listed 4 GB one inside still gives 10 GB.
  const chosen = chosenTargets(targets, includeModels);
  // Undefined unless includeModels is set, and then no warning is shown.
  const models = chosen.find(({ key, shared }) => key === 'models' && shared);
  return (
    <RemovalDialog
      title={t('settings.uninstall_confirm_title')}
      description={t('settings.uninstall_confirm_body')}
      entries={chosen.map(({ key, path, size_bytes }) => ({
        key: path,
        label: t(`settings.uninstall_target_${key}`),
        bytes: size_bytes,
      }))}
      warning={models && t('settings.uninstall_models_warning', { size: fmtBytes(models.size_bytes) })}
      word={{ text: word, prompt: t('settings.uninstall_type_to_confirm', { word }) }}
      confirmLabel={t('settings.uninstall_confirm', { size: fmtBytes(uninstallBytes(targets, includeModels)) })}
      onConfirm={() => getBridge()!.maintenance.purgeUninstall(includeModels)}
      failed={(message) => t('settings.uninstall_failed', { message })}
      onClose={onClose}
    />
  );
}
