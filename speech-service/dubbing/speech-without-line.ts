import type { Stretch } from '../hearing/detector.ts';

/** Shorter rests are breaths, and lines that begin a little late. */
const SHORTEST_S = 1.5;

/** How much of a film's speech, which comes in order, no line covers: a dub is silent there. */
export function speechWithoutLine(speech: readonly Stretch[], lines: readonly Stretch[]): number {
  const inOrder = lines.toSorted((one, other) => one.start - other.start);
  let seconds = 0;
  let next = 0;
  /** The end of all lines before the next one. */
  let covered = 0;
  const add = (from: number, to: number) => {
    if (to - from >= SHORTEST_S) seconds += to - from;
  };
  for (const { start, end } of speech) {
    for (let line; (line = inOrder[next]) && line.start < end; next++) {
      add(Math.max(start, covered), line.start);
      covered = Math.max(covered, line.end);
    }
    add(Math.max(start, covered), end);
  }
  return Math.round(seconds);
}
