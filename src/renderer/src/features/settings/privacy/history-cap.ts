import { HIGHEST_HISTORY_CAP } from '#shared/wire/history-cap.ts';

/** The number that was typed, if so many takes can be kept. */
export function readCap(typed: string): number | undefined {
  const cap = typed.trim() === '' ? NaN : Number(typed);
  return Number.isInteger(cap) && cap >= 0 && cap <= HIGHEST_HISTORY_CAP ? cap : undefined;
}

/** Whether takes may go by it; 0 keeps all. */
export const removesTakes = (cap: number, before: number): boolean => cap > 0 && (before === 0 || cap < before);
