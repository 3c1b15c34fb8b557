import { createStore } from 'zustand/vanilla';

/** Whether what is written at the moment doesn't reach the disk. */
export const saveTroubleStore = createStore<boolean>(() => false);
