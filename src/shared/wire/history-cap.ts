import type { HistoryTake } from './takes.ts';

export const HIGHEST_HISTORY_CAP = 100_000;

/** How many takes are kept; 0 keeps all. */
export interface HistoryCap {
  cap: number;
  default: number;
}

const MAKERS = ['person', 'program', 'workflow'] as const;

const makerOf = ({ by_program, by_workflow }: Pick<HistoryTake, 'by_program' | 'by_workflow'>) =>
  by_program ? 'program' : by_workflow ? 'workflow' : 'person';

/**
 * Of all takes, newest first, those that are too many. What other programs and workflows had made is counted apart from
 * what a person has made by hand. The oldest of each go; starred ones stay, and so does the newest, which was only just made.
 */
export function surplusTakes<Take extends Pick<HistoryTake, 'starred' | 'by_program' | 'by_workflow'>>(
  takes: readonly Take[],
  cap: number,
): Take[] {
  if (cap === 0) return [];
  return MAKERS.flatMap((maker) => {
    const kind = takes.filter((take) => makerOf(take) === maker);
    const old = kind.slice(1).filter(({ starred }) => !starred);
    return old.slice(Math.max(0, old.length - Math.max(0, kind.length - cap)));
  });
}
