/*
 * Knocks again and again while mounted and shows an alert as long as the store says the owner is
 * away. The answer isn't used here: `ownerAnswers` writes it to the store, which redraws this.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { WindowAlert } from '#page/components/window-alert.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { ownerAwayStore } from '#page/lib/owner-away.ts';
import { ownerAnswers } from './owner.ts';

const CHECK_MS = 5000;

/** Tells a guest, also one who does nothing, that the studio's computer is away or shares no more. */
export function OwnerAway() {
  const { t } = useTranslation();
  const away = useStore(ownerAwayStore);
  useEffect(() => {
    // Also the sign of being mounted: clearing the timeout can't stop a knock under way, whose
    // `then` would start another round.
    let timer: ReturnType<typeof setTimeout> | undefined;
    const checkLater = () => {
      timer = setTimeout(() => {
        if (document.hidden) checkLater();
        else void ownerAnswers().then(() => timer && checkLater());
      }, CHECK_MS);
    };
    checkLater();
    return () => {
      clearTimeout(timer);
      timer = undefined;
    };
  }, []);
  if (!away) return null;
  return (
    <WindowAlert slot="owner-away">
      <p>{t('network.pin_away')}</p>
    </WindowAlert>
  );
}
