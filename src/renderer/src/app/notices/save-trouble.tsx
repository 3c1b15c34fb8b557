import { useStore } from 'zustand';
import { Callout } from '#page/components/ui/callout.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { quitWithoutSaving } from '#page/lib/storage/page-storage.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';

/** Says that nothing reaches the disk, for as long as that is so, and asks before a quit would lose what was typed. */
export function SaveTrouble() {
  const { t } = useTranslation();
  const { failing, quitHeld } = useStore(saveTroubleStore);
  if (!failing) return null;
  return (
    <>
      <Callout
        tone="error"
        title={t('app.not_saving')}
        className="fixed inset-x-4 top-14 z-40 mx-auto max-w-120 bg-popover shadow-lg"
      >
        {t('app.not_saving_body')}
      </Callout>
      <ConfirmDialog
        open={quitHeld}
        onOpenChange={(open) => saveTroubleStore.setState({ quitHeld: open })}
        title={t('app.quit_unsaved')}
        description={t('app.quit_unsaved_body')}
        confirmLabel={t('app.quit_anyway')}
        cancelLabel={t('app.quit_stay')}
        onConfirm={quitWithoutSaving}
      />
    </>
  );
}
