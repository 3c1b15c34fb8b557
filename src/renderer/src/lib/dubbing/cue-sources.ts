import type { ImportedCue } from '#shared/wire/dubbing.ts';

/** What ties a line to the caption or subtitle that it was imported from. */
export interface CueLine {
  text?: string;
  webvtt_source?: ImportedCue | null;
  srt_source?: ImportedCue | null;
  /** Holds only while the line still has the cue's exact words. */
  cue_source_id?: string;
}

const matchingCue = ({ text, webvtt_source: webvtt, srt_source: srt }: CueLine) =>
  [webvtt, srt].find((cue) => cue?.id && cue.text === text)?.id;

/**
 * Unties every line whose words have changed. Words that come to equal the cue again later don't tie it anew: they are
 * the user's. Gives the same list when nothing changed.
 */
export function settleCueSources<Line extends CueLine>(lines: Line[]): Line[] {
  if (!Array.isArray(lines)) return lines;
  const settled = lines.map((line) => {
    if (line.cue_source_id === undefined || line.cue_source_id === matchingCue(line)) return line;
    const { cue_source_id: _stale, ...rest } = line;
    return rest as Line;
  });
  return settled.some((line, index) => line !== lines[index]) ? settled : lines;
}
