import { createStore } from 'zustand/vanilla';

/** Why what was written last isn't on the disk: it hasn't answered for long and may still do so, or it has refused. */
export type SaveTrouble = 'slow' | 'failed';

export const saveTroubleStore = createStore<SaveTrouble | null>(() => null);

/** Whether the browser's folder was deleted or replaced. It goes on writing there, and nothing of it will be found again. */
export const placeLostStore = createStore<boolean>(() => false);

/** Of an attempt to write: what has kept it from the disk. */
export const tellAttempt = (trouble: SaveTrouble | null): void =>
  saveTroubleStore.setState(placeLostStore.getState() ? 'failed' : trouble, true);

export function losePlace(isLost: boolean): void {
  placeLostStore.setState(isLost, true);
  // The next attempt tells what else there is.
  tellAttempt(isLost ? 'failed' : null);
}

/** Whether this start has found the browser's database empty, though there was something in it. */
export const lossStore = createStore<boolean>(() => false);
