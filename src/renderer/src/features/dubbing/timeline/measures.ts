import type { Timing } from '#page/lib/dubbing/timeline.ts';

/** Each step doubles it, from 1 on. */
export const MOST_ZOOM = 16;

/** From these widths in pixels on a line's block has room for more. */
export const WIDE_ENOUGH = { drag: 16, number: 18, edges: 24, speaker: 36, grips: 40, play: 60, preview: 100 };

const SHORTEST_S = 0.3;

/** How many seconds the timeline shows: lines may end after the film does. */
export function timelineDuration(lines: readonly Timing[], ...known: number[]): number {
  let duration = SHORTEST_S;
  for (const seconds of [...known, ...lines.map(({ end }) => end)])
    if (Number.isFinite(seconds) && seconds > duration) duration = seconds;
  return duration;
}

/** How the track lies before the person. */
export interface Scale {
  /** Of the whole track, in pixels. */
  width: number;
  /** In seconds. */
  duration: number;
}

export const pixelsOf = ({ start, end }: Timing, { width, duration }: Scale): number =>
  ((end - start) / duration) * width;

/** A place on the track that follows every change of its size. */
export const share = (seconds: number, duration: number): string => `${(100 * seconds) / duration}%`;
