import { plainFigure } from '#page/lib/format/plain-figure.ts';
import { formatTimestamp } from '#page/lib/format/seconds.ts';

/** Where a line begins, in the film. */
export const segmentTimeLabel = (seconds: number): string =>
  Number.isFinite(seconds) ? formatTimestamp(seconds, { hours: true }) : '?';

/** The same for a field, in which it can be changed. */
export const formatSegmentTime = (seconds: number): string => plainFigure(seconds, 2);

/**
 * A time as it was typed, or null when there is none to take over. What equals the text that was shown is no change:
 * taking it over would round the line's time to what the field has room for.
 */
export function parseSegmentTimeField(text: string, current: number): number | null {
  const typed = text.trim();
  if (!typed || typed === formatSegmentTime(current)) return null;
  const seconds = Number(typed);
  return Number.isFinite(seconds) ? seconds : null;
}
