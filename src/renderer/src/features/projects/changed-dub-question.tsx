/*
 * Asks, before a dub with unsaved changes is packed, whether to save it first. Confirming saves
 * and then packs, the alternative packs straight away, and closing the dialog does neither. The
 * packing itself is left to the caller through onPack.
 */
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveDubFirst } from '#page/lib/dubbing/saved-dubs.ts';
import { clipTitle } from '#page/lib/format/titles.ts';

interface ChangedDubQuestionProps {
  name: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onPack: () => void;
}

/** The backend packs a dub as it was saved: asks whether the changes since are to come along. */
export function ChangedDubQuestion({ name, open, onOpenChange, onPack }: ChangedDubQuestionProps) {
  const { t } = useTranslation();
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onOpenChange}
      destructive={false}
      title={t('mobile.handoff.export')}
      description={t('projectActions.bundle_changed', { name: clipTitle(name) })}
      confirmLabel={t('projectActions.save_first')}
      alternative={{ label: t('projectActions.bundle_unchanged'), onChoose: onPack }}
      onConfirm={async () => {
        // Packing has to wait for the save, or the bundle would hold the older state. If the save
        // fails, onPack isn't called.
        await saveDubFirst();
        onPack();
      }}
    />
  );
}
