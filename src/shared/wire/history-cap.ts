import type { HistoryTake } from './takes.ts';

export const HIGHEST_HISTORY_CAP = 100_000;

/** How many takes are kept; 0 keeps all. */
export interface HistoryCap {
  cap: number;
  default: number;
}

/**
 * Of all takes, newest first, those that are too many. What other programs had made is counted apart from the person's
 * own. The oldest of each go; starred ones stay, and so does the newest, which was only just made.
 */
export function surplusTakes<Take extends Pick<HistoryTake, 'starred' | 'by_program'>>(
  takes: readonly Take[],
  cap: number,
): Take[] {
  if (cap === 0) return [];
  return [false, true].flatMap((byProgram) => {
    const kind = takes.filter(({ by_program }) => (by_program === true) === byProgram);
    const old = kind.slice(1).filter(({ starred }) => !starred);
    return old.slice(Math.max(0, old.length - Math.max(0, kind.length - cap)));
  });
}
