import { createStore } from 'zustand/vanilla';

/** For guests: true since the computer whose studio this is was last asked in vain. */
export const ownerAwayStore = createStore<boolean>(() => false);
