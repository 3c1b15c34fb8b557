import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Raised on the window when somebody enters the studio for the first time: a voice greets them. */
export const FIRST_SOUND_EVENT = 'ondrelle:first-sound';

// Whoever raises it has loaded this: it is heard also before the studio stands.
const store = createStore<boolean>(() => false);
window.addEventListener(FIRST_SOUND_EVENT, () => store.setState(true, true));

export const useFirstSoundAwaited = (): boolean => useStore(store);
/** Whether it was still awaited. */
export function takeFirstSound(): boolean {
  const awaited = store.getState();
  store.setState(false, true);
  return awaited;
}
