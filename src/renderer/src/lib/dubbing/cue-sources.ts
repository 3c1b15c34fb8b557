import type { ImportedCue } from '#shared/wire/dub-line.ts';

/** What ties a line to the caption or subtitle that it was imported from. */
export interface CueLine {
  text?: string;
  webvtt_source?: ImportedCue | null | undefined;
  srt_source?: ImportedCue | null | undefined;
}

/** In the order in which they win. */
const CUE_SOURCE_FIELDS = ['webvtt_source', 'srt_source'] as const;

/** The imported cue that has the line's exact words. */
export const matchingCue = (line: CueLine): string | undefined =>
  CUE_SOURCE_FIELDS.map((field) => line[field]).find((cue) => cue?.id && cue.text === line.text)?.id;
