import { useStore } from 'zustand';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { restartIntoUpdate, restartQuestion } from '#page/lib/updates/restart.ts';

/** Mounted once: asks before a restart into an update that would stop running work. */
export function UpdateRestartConfirm() {
  const { t } = useTranslation();
  const { open, count } = useStore(restartQuestion);
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => restartQuestion.setState({ open: next })}
      title={t('update.restart_confirm_title')}
      description={count > 0 ? t('update.restart_confirm', { count }) : t('update.restart_confirm_unknown')}
      confirmLabel={t('update.restart_anyway')}
      cancelLabel={t('update.toast_later')}
      onConfirm={() => restartIntoUpdate().catch(() => void toast.error(t('update.failed')))}
    />
  );
}
