import { availableParallelism } from 'node:os';

/** So many stretches of books and dubs are spoken at a time. The rest of the processor is left to everything else. */
export const NARRATORS = Math.max(1, Math.min(4, availableParallelism() >> 1));
