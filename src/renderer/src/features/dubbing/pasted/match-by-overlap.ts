export interface Span {
  /** In seconds. */
  start: number;
  end: number;
}

interface Pair {
  line: number;
  cue: number;
  overlap: number;
}

const inTime = (spans: readonly Span[]) =>
  spans.map((span, at) => ({ ...span, at })).toSorted((one, other) => one.start - other.start || one.at - other.at);

/** All pairs that are heard at the same time. Costs as much as there are such pairs, not lines times cues. */
function overlapping(cues: readonly Span[], lines: readonly Span[]): Pair[] {
  const pairs: Pair[] = [];
  const waiting = inTime(cues);
  let first = 0;
  for (const line of inTime(lines)) {
    while (first < waiting.length && waiting[first]!.end <= line.start) first++;
    for (let next = first; next < waiting.length && waiting[next]!.start < line.end; next++) {
      const cue = waiting[next]!;
      const overlap = Math.min(line.end, cue.end) - Math.max(line.start, cue.start);
      if (overlap > 0) pairs.push({ line: line.at, cue: cue.at, overlap });
    }
  }
  return pairs;
}

/**
 * Which cue each line gets, by their places. A cue goes to one line alone, the one that it shares most time with: a long
 * one would otherwise be said again and again.
 */
export function matchByOverlap(cues: readonly Span[], lines: readonly Span[]): Map<number, number> {
  const cueOfLine = new Map<number, number>();
  const used = new Set<number>();
  const pairs = overlapping(cues, lines).toSorted(
    (one, other) => other.overlap - one.overlap || one.line - other.line || one.cue - other.cue,
  );
  for (const { line, cue } of pairs) {
    if (cueOfLine.has(line) || used.has(cue)) continue;
    cueOfLine.set(line, cue);
    used.add(cue);
  }
  return cueOfLine;
}
