/*
 * Shows the question that the store holds when a dub was also saved elsewhere, and passes the
 * choice to the answer function kept beside it: "mine" to overwrite, "both" for a copy, null when
 * the dialog closes without a choice.
 */
import { useStore } from 'zustand';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveQuestion } from '#page/lib/dubbing/save-question.ts';
import { clipTitle } from '#page/lib/format/titles.ts';

/** Mounted once: a dub can be saved on several pages. */
export function SaveQuestion() {
  const { t } = useTranslation();
  const { open, name, answer } = useStore(saveQuestion);
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={() => {
        // After a choice this changes nothing any more.
        answer(null);
        // This merges into the store, so the name stays in the text while the dialog closes.
        saveQuestion.setState({ open: false });
      }}
      title={t('projectActions.saved_elsewhere_title')}
      description={t('projectActions.saved_elsewhere', { name: clipTitle(name) })}
      confirmLabel={t('projectActions.overwrite')}
      alternative={{ label: t('projectActions.save_copy'), onChoose: () => answer('both') }}
      onConfirm={() => answer('mine')}
    />
  );
}
