import './styles.css';
import { playBackLocalStore } from '#page/lib/storage/local-store.ts';
import { moveOlderDrafts } from '#page/lib/storage/older-drafts.ts';

/** By then the window must say why it is empty. */
const PATIENCE_MS = 4000;

async function playBack(): Promise<void> {
  const playedBack = playBackLocalStore().then(() => true);
  const late = new Promise<false>((resolve) => setTimeout(() => resolve(false), PATIENCE_MS));
  if (await Promise.race([playedBack, late])) return;
  const { waitForWork } = await import('./app/start/unread-work.tsx');
  await waitForWork(playedBack);
}

/** Outside the application's window the studio belongs to another computer, which may want a PIN. */
async function enterAsGuest(): Promise<void> {
  // While it is developed, a browser shows the kit and the gate without any backend.
  if (import.meta.env.DEV) return;
  const { enterStudio } = await import('./app/guest/enter-studio.tsx');
  await enterStudio();
}

/** The recorder's window has to listen at once, and needs nothing of the studio. */
const isRecorder = location.hash === '#/capture';

// Modules read what is stored while they load, so that must be up to date first. Not awaited here: the application
// imports parts of this module's own chunk, and each would wait for the other.
if (isRecorder) void import('./features/dictation/recorder/start.tsx');
else
  void playBack()
    .then(moveOlderDrafts)
    .then(window.ondrelle ? undefined : enterAsGuest)
    .then(() => import('./start.tsx'));
