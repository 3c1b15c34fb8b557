import { readFile } from 'node:fs/promises';
import { readTextBytes } from '#shared/utils/guess-encoding.ts';
import { parseSubtitles } from '#shared/utils/subtitles.ts';
import { languageInUse } from '../texts.ts';
import { linesOfCues } from './cue-lines.ts';

/** A word in each still makes eleven hours of speech. More would hold up everybody else while they are taken in. */
const MOST_LINES = 100_000;

interface SubtitleFile {
  path: string;
  /** Sets its lines apart from those of other files. */
  name: string;
  /** The length of the film, or 0. */
  seconds: number;
}

/** The lines of a subtitle file, or what keeps them from being used. It runs in the workshop. */
export async function readSubtitles({ path, name, seconds }: SubtitleFile) {
  const text = readTextBytes(await readFile(path), languageInUse());
  if (text === undefined) return 'unreadable';
  const lines = linesOfCues(parseSubtitles(text), name, seconds);
  return lines.segments.length > MOST_LINES ? 'too long' : lines;
}
