import { createStore } from 'zustand/vanilla';

/** Whether what is written at the moment doesn't reach the disk. */
export const saveTroubleStore = createStore<boolean>(() => false);

/** Whether this start has found the browser's database empty, though there was something in it. */
export const lossStore = createStore<boolean>(() => false);
