import type { ImportedCue } from '#shared/wire/dub-line.ts';

/** What ties a line to the caption or subtitle that it was imported from. */
export interface CueLine {
  text?: string;
  text_original?: string;
  webvtt_source?: ImportedCue | null;
  srt_source?: ImportedCue | null;
  /** Holds only while the line still has the cue's exact words. */
  cue_source_id?: string;
}

/** In the order in which they win. */
export const CUE_SOURCE_FIELDS = ['webvtt_source', 'srt_source'] as const;

const matchingCue = (line: CueLine) =>
  CUE_SOURCE_FIELDS.map((field) => line[field]).find((cue) => cue?.id && cue.text === line.text)?.id;

/** For words that no import has written. */
export function withoutCueSource<Line extends CueLine>(line: Line): Line {
  if (line.cue_source_id === undefined) return line;
  const { cue_source_id: _stale, ...rest } = line;
  return rest as Line;
}

/** For a line that goes back to the words of its source. */
export function withOriginalCueSource<Line extends CueLine>(line: Line): Line {
  const id = line.text === line.text_original ? matchingCue(line) : undefined;
  if (id === undefined) return withoutCueSource(line);
  return line.cue_source_id === id ? line : { ...line, cue_source_id: id };
}

/** The imported cue that may stand for the line as it is. */
export function cueSourceId(line: CueLine): string | undefined {
  const id = matchingCue(line);
  return id === line.cue_source_id ? id : undefined;
}

const isStale = (line: CueLine) => line.cue_source_id !== undefined && line.cue_source_id !== matchingCue(line);

/**
 * Unties every line whose words have changed. Words that come to equal the cue again later don't tie it anew: they are
 * the user's. Gives the same list when nothing changed. What is in `settled` at the same place needs no look: to touch
 * thousands of lines for each letter typed would be felt.
 */
export function settleCueSources<Line extends CueLine>(lines: Line[], settled: readonly Line[] = []): Line[] {
  if (!Array.isArray(lines) || !lines.some((line, index) => line !== settled[index] && isStale(line))) return lines;
  return lines.map((line) => (isStale(line) ? withoutCueSource(line) : line));
}
