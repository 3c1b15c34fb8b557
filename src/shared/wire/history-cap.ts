export const HIGHEST_HISTORY_CAP = 100_000;

/** How many takes are kept; 0 keeps all. */
export interface HistoryCap {
  cap: number;
  default: number;
}
