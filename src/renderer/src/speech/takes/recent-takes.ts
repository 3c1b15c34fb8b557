import { formatClock } from '#page/lib/audio/format-clock.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { displayTitle } from '#page/lib/format/titles.ts';
import { fold } from '#page/lib/format/fold.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { kindOfTake } from '../speech-kinds.ts';

/** The latest takes; a script that the same kind of voice spoke again and again is one of them. */
export function recentTakes(history: readonly HistoryTake[], limit = 5): HistoryTake[] {
  const madeAt = ({ created_at }: HistoryTake) => stampToMs(created_at) ?? 0;
  const latest = new Map<string, HistoryTake>();
  for (const take of history.toSorted((one, other) => madeAt(other) - madeAt(one))) {
    const script = fold(displayTitle(take.text)).replace(/\s+/g, ' ').trim();
    const key = `${kindOfTake(take)}:${script}`;
    if (!latest.has(key)) latest.set(key, take);
    if (latest.size === limit) break;
  }
  return [...latest.values()];
}

/** "1:05"; nothing when the length isn't known. A take is never shown as empty. */
export const takeLength = (seconds: number | null | undefined): string =>
  seconds && Number.isFinite(seconds) && seconds > 0 ? formatClock(Math.max(1, Math.round(seconds))) : '';
