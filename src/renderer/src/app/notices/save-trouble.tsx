/*
 * Shows an alert for as long as the store reports trouble with saving, with words that fit its
 * kind. If the place for the data is lost, it also offers a restart, which first asks whether
 * running work may stop.
 */
import { useStore } from 'zustand';
import { Button } from '#page/components/ui/button.tsx';
import { WindowAlert } from '#page/components/window-alert.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { mayStopWork } from '#page/lib/backend/stop-question.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { placeLostStore, saveTroubleStore } from '#page/lib/storage/save-trouble.ts';

const WORDS = {
  slow: ['app.saving_slow', 'app.saving_slow_body'],
  failed: ['app.not_saving', 'app.not_saving_body'],
  lost: ['app.not_saving', 'app.place_lost_body'],
} as const;

/**
 * A "no" to that question leaves everything as it is, and without a bridge nothing happens either.
 */
async function restart() {
  if (await mayStopWork()) getBridge()?.app.restart();
}

/** Says at the window's foot that what was done last isn't on the disk, for as long as that is so. */
export function SaveTrouble() {
  const { t } = useTranslation();
  const trouble = useStore(saveTroubleStore);
  const isLost = useStore(placeLostStore);
  if (!trouble) return null;
  // A lost place overrides the kind of trouble: with "slow" in the store it still reads as "lost".
  const [title, body] = WORDS[isLost ? 'lost' : trouble];
  return (
    <WindowAlert slot="save-trouble">
      <p>
        <strong className="font-medium text-destructive-foreground">{t(title)}</strong> {t(body)}
      </p>
      {isLost && (
        <Button size="xs" variant="outline" onClick={() => void restart()}>
          {t('update.pill_restart')}
        </Button>
      )}
    </WindowAlert>
  );
}
