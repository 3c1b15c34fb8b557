import type { Stretch } from '../hearing/detector.ts';

/** Shorter rests are breaths, and lines that begin a little late. */
const SHORTEST_S = 1.5;

/** How much of a film's speech no line covers: a dub is silent there. */
export function speechWithoutLine(speech: readonly Stretch[], lines: readonly Stretch[]): number {
  const inOrder = lines.toSorted((one, other) => one.start - other.start);
  let seconds = 0;
  for (const { start, end } of speech) {
    let from = start;
    const add = (to: number) => {
      if (to - from >= SHORTEST_S) seconds += to - from;
    };
    for (const line of inOrder) {
      if (line.end <= from) continue;
      if (line.start >= end) break;
      add(line.start);
      from = line.end;
    }
    add(end);
  }
  return Math.round(seconds);
}
