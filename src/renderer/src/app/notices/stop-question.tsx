/*
 * Shows the question held in the store before the backend stops or an update restarts the
 * application. The store says who asks and what work is at stake, and the dialog hands yes or no
 * to the answer function found there.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { whatStops, WorkElsewhere, WorkWarning } from '#page/components/stopped-work.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { keepCounting } from '#page/lib/backend/running-work.ts';
import { stopQuestion } from '#page/lib/backend/stop-question.ts';
import { toast } from '#page/lib/toast.ts';

/** Mounted once: asks for whoever is about to end the backend, or to restart into an update. */
export function StopQuestion() {
  const { t } = useTranslation();
  const { open, by, work, answer } = useStore(stopQuestion);
  // Counting runs only while the question is open, which keeps the shown work current. What
  // keepCounting returns serves as the effect's cleanup, run on closing or unmounting.
  useEffect(() => (open ? keepCounting((now) => stopQuestion.setState({ work: now })) : undefined), [open]);
  // An unknown amount of work is treated like running work, so the update's button takes the
  // stronger wording then too.
  const stops = work.count > 0 || work.unknown;
  const words = {
    backend: {
      title: t('backend.stop_title'),
      description: t('backend.stop_body'),
      confirmLabel: t('backend.stop_confirm'),
      children: <WorkWarning work={work} />,
    },
    update: {
      title: t('update.restart_confirm_title'),
      description: whatStops(t, work),
      confirmLabel: t(stops ? 'update.restart_anyway' : 'update.restart'),
      cancelLabel: t('update.toast_later'),
      destructive: stops,
      children: (
        <ul className="empty:hidden">
          <WorkElsewhere names={work.elsewhere} />
        </ul>
      ),
    },
  };
  return (
    <ConfirmDialog
      {...words[by]}
      open={open}
      onOpenChange={() => {
        // After a "yes" this changes nothing any more.
        answer(false);
        stopQuestion.setState({ open: false });
      }}
      onConfirm={async () => {
        // The answer is awaited so that a failure after the "yes" ends in a toast and not in an
        // unhandled rejection.
        try {
          await answer(true);
        } catch {
          toast.error(t('update.failed'));
        }
      }}
    />
  );
}
