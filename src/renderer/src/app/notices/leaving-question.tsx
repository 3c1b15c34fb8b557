import { useBlocker, useRouter } from '@tanstack/react-router';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { answerLeaving, mayLeave, useLeavingQuestion } from '#page/lib/pages/leaving-question.ts';
import { pathOf, shownPath } from '#page/lib/pages/shown-path.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

/** Asks before another page shows, by whatever way, when that ends work. A quit has a question of its own. */
export function LeavingQuestion() {
  const { t } = useTranslation();
  const router = useRouter();
  const { losses, answer } = useLeavingQuestion();
  useBlocker({
    shouldBlockFn: async ({ current, next }) => {
      const shown = shownPath(router.state);
      // On the way to a page there can be several steps.
      const leaves = pathOf(current) === shown && pathOf(next) !== shown;
      return leaves && !(await mayLeave());
    },
    enableBeforeUnload: false,
    disabled: losses.length === 0,
  });
  return (
    <ConfirmDialog
      open={answer !== undefined}
      onOpenChange={() => answerLeaving(false)}
      title={t('app.leave_page')}
      description={joinSentences(losses.map((loss) => loss())) || t('app.quit_running_done')}
      confirmLabel={t('app.leave')}
      cancelLabel={t('app.stay')}
      onConfirm={() => answerLeaving(true)}
    />
  );
}
