import { useStore } from 'zustand';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { WindowAlert } from '#page/components/window-alert.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';
import { useHeldQuit } from './use-held-quit.ts';

/** Says at the window's foot that nothing reaches the disk, for as long as that is so; a quit asks first. */
export function SaveTrouble() {
  const { t } = useTranslation();
  const failing = useStore(saveTroubleStore);
  const { held, stay, quit } = useHeldQuit(failing);
  if (!failing) return null;
  return (
    <WindowAlert slot="save-trouble">
      <p>
        <strong className="font-medium text-destructive-foreground">{t('app.not_saving')}</strong>{' '}
        {t('app.not_saving_body')}
      </p>
      <ConfirmDialog
        open={held}
        onOpenChange={stay}
        title={t('app.quit_unsaved')}
        description={t('app.quit_unsaved_body')}
        confirmLabel={t('app.quit_anyway')}
        cancelLabel={t('app.quit_stay')}
        onConfirm={quit}
      />
    </WindowAlert>
  );
}
