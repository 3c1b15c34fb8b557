import type { Preferences } from './preferences.ts';

/** Nothing that somebody has made goes unless they said so. */
export const USUAL_HISTORY_CAP = 0;

/** How many takes are kept; 0 keeps all. */
export const historyCap = ({ choices }: Preferences): number => choices.history_cap ?? USUAL_HISTORY_CAP;
