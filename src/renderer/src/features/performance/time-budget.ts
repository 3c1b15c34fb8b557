/** Six hours. */
export const LONGEST_BUDGET_S = 21_600;
export const SHORTEST_BUDGET_S = 0.001;

/** The seconds that were typed; undefined when they are no limit that the backend takes. */
export function readBudget(text: string): number | undefined {
  const seconds = text.trim() ? Number(text) : Number.NaN;
  return seconds > 0 && seconds <= LONGEST_BUDGET_S ? seconds : undefined;
}
