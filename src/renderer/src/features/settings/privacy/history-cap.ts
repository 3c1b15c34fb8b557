import { HIGHEST_HISTORY_CAP } from '#shared/wire/history-cap.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';

/** The number that was typed, if so many takes can be kept. */
export function readCap(typed: string): number | undefined {
  const cap = typed.trim() === '' ? NaN : Number(typed);
  return Number.isInteger(cap) && cap >= 0 && cap <= HIGHEST_HISTORY_CAP ? cap : undefined;
}

/** Whether takes may go by it; 0 keeps all. */
export const removesTakes = (cap: number, before: number): boolean => cap > 0 && (before === 0 || cap < before);

/** How many takes go at once: never starred ones, nor the newest. */
export const surplusOf = (takes: readonly HistoryTake[], cap: number): number =>
  Math.min(Math.max(0, takes.length - cap), takes.slice(1).filter(({ starred }) => !starred).length);
