import { createStore } from 'zustand/vanilla';

/** What is written at the moment doesn't reach the disk. */
export const saveTroubleStore = createStore<{
  failing: boolean;
  /** Somebody wants to quit, and was held back so that nothing is lost. */
  quitHeld: boolean;
}>(() => ({ failing: false, quitHeld: false }));
