import { plainFigure } from '#page/lib/format/plain-figure.ts';
import { formatTimestamp, parseTime } from '#page/lib/format/seconds.ts';

/** Where a line begins, in the film. */
export const segmentTimeLabel = (seconds: number): string =>
  Number.isFinite(seconds) ? formatTimestamp(seconds, { hours: true }) : '?';

/** The same for a field, in which it can be changed. */
export const formatSegmentTime = (seconds: number): string => plainFigure(seconds, 2);

/**
 * A time as it was typed, or null when there is none to take over. What equals the time as it is shown, here or beside
 * the line, is no change: taking it over would round the line's time to what there is room for.
 */
export function parseSegmentTimeField(text: string, current: number): number | null {
  const typed = text.trim();
  return [formatSegmentTime(current), segmentTimeLabel(current)].includes(typed) ? null : parseTime(typed);
}

const STEP_S = 0.01;

/** The time in a field after an arrow key was pressed. */
export function stepSegmentTime(text: string, current: number, key: 'ArrowUp' | 'ArrowDown'): string {
  const step = key === 'ArrowUp' ? STEP_S : -STEP_S;
  return formatSegmentTime(Math.max(0, (parseTime(text) ?? current) + step));
}
