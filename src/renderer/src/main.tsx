import './styles.css';
import { playBackLocalStore } from '#page/lib/storage/local-store.ts';

/** A database that doesn't answer must not keep the window empty. */
const PLAY_BACK_MS = 8000;

const playedBack = playBackLocalStore().catch((error: unknown) =>
  console.warn('[persistence] play back failed', error),
);
const tooLate = new Promise((resolve) => setTimeout(resolve, PLAY_BACK_MS));
// Modules read what is stored while they load, so that must be up to date first. Not awaited here: the application
// imports parts of this module's own chunk, and each would wait for the other.
void Promise.race([playedBack, tooLate]).then(() => import('./start.tsx'));
