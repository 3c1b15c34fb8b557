/*
 * Puts a question before an action that takes the source of a dub away. The session decides the
 * wording: an interrupted job outranks everything else, and otherwise the kind of input picks
 * between the audio and the video text. While there is a dub to save, the dialog offers a second
 * way that saves it and then runs the same action.
 */
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveDubFirst, useUnsavedDub } from '#page/lib/dubbing/saved-dubs.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';

interface LossDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What takes the source away. */
  action: string;
  onConfirm: () => unknown;
}

/** Asks before the source goes, and all that was made of it. */
export function LossDialog({ open, onOpenChange, action, onConfirm }: LossDialogProps) {
  const { t } = useTranslation();
  const { recovery, inputType } = useDubFields('recovery', 'inputType');
  const savable = useUnsavedDub();
  const question = inputType === 'audio' ? 'dub.remove_audio_confirm' : 'dub.remove_video_confirm';
  // The order matters: when saving fails, the await throws and `onConfirm` is never reached, so
  // the source stays.
  const saveFirst = async () => {
    await saveDubFirst();
    await onConfirm();
  };
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onOpenChange}
      title={action}
      description={t(recovery ? 'dub.remove_interrupted_confirm' : question)}
      confirmLabel={action}
      alternative={savable ? { label: t('projectActions.save_first'), onChoose: saveFirst } : undefined}
      onConfirm={onConfirm}
    />
  );
}
