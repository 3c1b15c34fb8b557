import { rounded } from '../format/plain-figure.ts';
import type { DubLine } from './line.ts';

/** In seconds of the source. */
export interface Timing {
  start: number;
  end: number;
}

/** The shortest that a resize makes a line. */
export const MIN_SEG_DUR = 0.3;
/** How far a line may reach into its neighbour, where overlaps are wanted. */
export const MAX_OVERLAP = 0.2;
/** From this zoom on, whole seconds lie too far apart to be meant. */
export const GRID_SNAP_MAX_PX_PER_SEC = 40;
/** A shorter silence is no place for a new line. */
export const MIN_INSERT_GAP_S = 0.3;
const NEW_LINE_S = 2;
const OVERLAP_EPSILON_S = 0.000001;
const MOVE_TOLERANCE_S = 0.0005;

const toMilliseconds = (seconds: number) => rounded(seconds, 3);
const isTime = (time: number | null | undefined): time is number => Number.isFinite(time);

/** The nearest candidate within the threshold; of two as near, the earlier. */
export function snapTime(time: number, candidates: readonly number[], threshold: number) {
  const distance = (candidate: number) => Math.abs(candidate - time);
  const [best] = candidates
    .filter((candidate) => isTime(candidate) && distance(candidate) <= threshold)
    .toSorted((one, other) => distance(one) - distance(other) || one - other);
  return { time: best ?? time, candidate: best };
}

interface Surroundings {
  onsets?: readonly number[];
  previousEnd?: number | undefined;
  nextStart?: number | undefined;
  playhead?: number | undefined;
  pxPerSec?: number | undefined;
  time?: number | undefined;
}

export function snapCandidates({ onsets = [], previousEnd, nextStart, playhead, pxPerSec = 0, time }: Surroundings) {
  const coarse = pxPerSec > 0 && pxPerSec < GRID_SNAP_MAX_PX_PER_SEC;
  const seconds = coarse && isTime(time) ? [Math.floor(time), Math.ceil(time)] : [];
  return [...onsets, ...[previousEnd, nextStart, playhead].filter(isTime), ...seconds];
}

export type TimelineGesture = 'start' | 'end' | 'move';

/** What becomes of a proposed timing between the line's neighbours. The order of the lines never changes. */
export function clampSegmentEdit(
  lines: readonly Timing[],
  index: number,
  gesture: TimelineGesture,
  proposed: Timing,
  { allowOverlap = false, duration = Infinity } = {},
): Timing {
  const line = lines[index]!;
  const give = allowOverlap ? MAX_OVERLAP : 0;
  const lowest = Math.max(0, (lines[index - 1]?.end ?? 0) - give);
  const highest = Math.min(duration, (lines[index + 1]?.start ?? Infinity) + give);
  let { start, end } = line;
  if (gesture === 'start') start = Math.min(Math.max(proposed.start, lowest), end - MIN_SEG_DUR);
  else if (gesture === 'end') end = Math.max(Math.min(proposed.end, highest), start + MIN_SEG_DUR);
  else {
    const length = end - start;
    start = Math.max(lowest, Math.min(proposed.start, highest - length));
    end = start + length;
  }
  return { start: toMilliseconds(start), end: toMilliseconds(end) };
}

/** The ids of all lines that speak at the same time as another. */
export function detectOverlaps(
  lines: readonly (Timing & { id: string })[],
  epsilon = OVERLAP_EPSILON_S,
): ReadonlySet<string> {
  const overlapping = new Set<string>();
  let active: (Timing & { id: string })[] = [];
  for (const line of lines.toSorted((one, other) => one.start - other.start || one.end - other.end)) {
    active = active.filter(({ end }) => end > line.start + epsilon);
    if (active.length > 0) for (const { id } of [...active, line]) overlapping.add(String(id));
    active.push(line);
  }
  return overlapping;
}

export function nearestOnset(time: number, onsets: readonly number[]): number | undefined {
  let nearest = onsets[0];
  for (const onset of onsets) if (Math.abs(onset - time) < Math.abs(nearest! - time)) nearest = onset;
  return nearest;
}

/** A new line fills the silence behind the one before; where there is none, it may overlap the next. */
export function insertionSlot(
  previous: Timing | undefined,
  next: Timing | undefined,
  { length = NEW_LINE_S, minimumGap = MIN_INSERT_GAP_S } = {},
): Timing {
  const start = toMilliseconds(previous?.end ?? 0);
  const fits = next && next.start - start >= minimumGap;
  return { start, end: toMilliseconds(fits ? next.start : start + length) };
}

/** A line that was made longer or shorter is spoken slower or faster, measured by its first length. */
export function commitMoveResize(line: DubLine, timing: Timing): DubLine {
  const start = toMilliseconds(timing.start);
  const end = toMilliseconds(timing.end);
  const length = line.end - line.start;
  if (Math.abs(timing.end - timing.start - length) < MOVE_TOLERANCE_S) return { ...line, start, end };
  const first = line.original_duration || length;
  const speed = end > start ? rounded(first / (end - start), 2) : 1;
  const { speed: _before, ...rest } = line;
  // An absent speed is no 1 to the fingerprints.
  return { ...rest, start, end, original_duration: first, ...(speed !== 1 && { speed }) };
}
