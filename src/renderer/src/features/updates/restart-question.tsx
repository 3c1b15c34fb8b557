/*
 * Asks for confirmation before the application restarts into an update. The question lives in the
 * restartQuestion store, so other code can open it; the dialog reads open, count and unknown from
 * there and writes back its own closing. While it is open, fresh counts of running work flow into
 * the same store and change the wording, and confirming starts the restart.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { keepCounting } from '#page/lib/backend/running-work.ts';
import { toast } from '#page/lib/toast.ts';
import { restartIntoUpdate, restartQuestion } from '#page/lib/updates/restart.ts';

/**
 * A known count wins over unknown: 2 running pieces of work name the number even if unknown is
 * set. At count 0, unknown alone decides between "can't tell" and "nothing runs any more".
 */
function whatStops(t: Translate, count: number, unknown: boolean): string {
  if (count > 0) return t('update.restart_confirm', { count });
  return t(unknown ? 'update.restart_confirm_unknown' : 'update.restart_confirm_done');
}

/** Mounted once: asks before a restart into an update that would stop running work. */
export function UpdateRestartConfirm() {
  const { t } = useTranslation();
  const { open, count, unknown } = useStore(restartQuestion);
  // Counts only while the question is open. What keepCounting returns goes to React as the
  // effect's cleanup, and setState merges, so new counts leave open as it is.
  useEffect(() => (open ? keepCounting((work) => restartQuestion.setState(work)) : undefined), [open]);
  const stops = count > 0 || unknown;
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => restartQuestion.setState({ open: next })}
      title={t('update.restart_confirm_title')}
      description={whatStops(t, count, unknown)}
      confirmLabel={t(stops ? 'update.restart_anyway' : 'update.restart')}
      cancelLabel={t('update.toast_later')}
      destructive={stops}
      onConfirm={() => restartIntoUpdate().catch(() => void toast.error(t('update.failed')))}
    />
  );
}
