import { createStore } from 'zustand/vanilla';

/** Why what was written last isn't on the disk: it hasn't answered for long and may still do so, or it has refused. */
export type SaveTrouble = 'slow' | 'failed';

export const saveTroubleStore = createStore<SaveTrouble | null>(() => null);

/** Whether this start has found the browser's database empty, though there was something in it. */
export const lossStore = createStore<boolean>(() => false);
