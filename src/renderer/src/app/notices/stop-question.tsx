import { useStore } from 'zustand';
import { StoppedWork } from '#page/components/stopped-work.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { stopQuestion } from '#page/lib/backend/stop-question.ts';

/** Mounted once: asks for whoever is about to end the backend. */
export function StopQuestion() {
  const { t } = useTranslation();
  const { answer } = useStore(stopQuestion);
  const close = (mayStop: boolean) => {
    answer?.(mayStop);
    stopQuestion.setState({ answer: null });
  };
  return (
    <ConfirmDialog
      open={answer !== null}
      onOpenChange={() => close(false)}
      title={t('backend.stop_title')}
      description={t('backend.stop_body')}
      confirmLabel={t('backend.stop_confirm')}
      onConfirm={() => close(true)}
    >
      <StoppedWork />
    </ConfirmDialog>
  );
}
