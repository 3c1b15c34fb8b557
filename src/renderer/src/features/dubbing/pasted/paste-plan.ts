import type { DubSegment } from '#shared/wire/dub-line.ts';
import { matchByOverlap, type Span } from './match-by-overlap.ts';
import { detectPasteMode, parseNumberedLines, pastedLines, type PasteMode } from './pasted-text.ts';

export interface PastedCue extends Span {
  text: string;
}

export interface PasteRow {
  id: string;
  before: string;
  /** What the line will say; it stays as it is where nothing belongs to it. */
  after: string | undefined;
  matched: boolean;
}

/** What a paste would do: what shows is what is then done. */
export interface PastePlan {
  mode: PasteMode;
  /** One for each line. */
  rows: PasteRow[];
  matchedCount: number;
  unmatchedCount: number;
  /** What was pasted, in cues, numbers or lines. */
  sourceCount: number;
  unusedCount: number;
}

type Line = Pick<DubSegment, 'id' | 'start' | 'end' | 'text'>;

interface Mapping {
  sourceCount: number;
  textAt: (index: number) => string | undefined;
}

function mapCues(given: readonly PastedCue[], lines: readonly Line[]): Mapping {
  const cues = given.filter(({ start, end }) => Number.isFinite(start) && Number.isFinite(end));
  const cueOfLine = matchByOverlap(cues, lines);
  return { sourceCount: cues.length, textAt: (index) => cues[cueOfLine.get(index) ?? -1]?.text.trim() };
}

/** By their numbers, as long as these can be the lines' own. */
function mapNumbered(text: string, count: number): Mapping {
  const entries = parseNumberedLines(text);
  const fits = entries.every(({ num }, at) => num > (entries[at - 1]?.num ?? 0) && num <= count);
  const byNumber = new Map(entries.map(({ num, text: words }) => [num, words]));
  return {
    sourceCount: entries.filter(({ text: words }) => words).length,
    textAt: (index) => (fits ? byNumber.get(index + 1) : entries[index]?.text),
  };
}

function mapPlain(text: string): Mapping {
  const lines = pastedLines(text);
  return { sourceCount: lines.length, textAt: (index) => lines[index] };
}

interface PasteOptions {
  mode?: PasteMode;
  /** Of a text with times. */
  cues?: readonly PastedCue[];
}

export function buildPastePlan(
  text: string,
  lines: readonly Line[],
  { mode = detectPasteMode(text), cues = [] }: PasteOptions = {},
): PastePlan {
  const { sourceCount, textAt } = {
    timestamped: () => mapCues(cues, lines),
    numbered: () => mapNumbered(text, lines.length),
    plain: () => mapPlain(text),
  }[mode]();
  const rows = lines.map(({ id, text: before }, index) => {
    const after = textAt(index) || undefined;
    return { id, before, after, matched: after !== undefined };
  });
  const matchedCount = rows.filter(({ matched }) => matched).length;
  return {
    mode,
    rows,
    matchedCount,
    unmatchedCount: rows.length - matchedCount,
    sourceCount,
    unusedCount: Math.max(0, sourceCount - matchedCount),
  };
}
