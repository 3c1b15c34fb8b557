import { useStore } from 'zustand';
import { WindowAlert } from '#page/components/window-alert.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';

const WORDS = {
  slow: ['app.saving_slow', 'app.saving_slow_body'],
  failed: ['app.not_saving', 'app.not_saving_body'],
} as const;

/** Says at the window's foot that what was done last isn't on the disk, for as long as that is so. */
export function SaveTrouble() {
  const { t } = useTranslation();
  const trouble = useStore(saveTroubleStore);
  if (!trouble) return null;
  const [title, body] = WORDS[trouble];
  return (
    <WindowAlert slot="save-trouble">
      <p>
        <strong className="font-medium text-destructive-foreground">{t(title)}</strong> {t(body)}
      </p>
    </WindowAlert>
  );
}
