import { useStore } from 'zustand';
import { WindowAlert } from '#page/components/window-alert.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';

/** Says at the window's foot that nothing reaches the disk, for as long as that is so. */
export function SaveTrouble() {
  const { t } = useTranslation();
  const failing = useStore(saveTroubleStore);
  if (!failing) return null;
  return (
    <WindowAlert slot="save-trouble">
      <p>
        <strong className="font-medium text-destructive-foreground">{t('app.not_saving')}</strong>{' '}
        {t('app.not_saving_body')}
      </p>
    </WindowAlert>
  );
}
