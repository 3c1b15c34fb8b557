import type { Stretch } from '../hearing/detector.ts';
import { unreadable } from '../sound/readable-sound.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { cutAtPauses } from './cut-at-pauses.ts';
import { listenSurely } from './listen-surely.ts';
import type { Heard, HiredListener } from './ports.ts';

/** A word begins and ends a little outside of what is loud. */
const AROUND_S = 0.2;

export interface HeardPiece extends Heard, Stretch {
  /** Where somebody speaks, and nothing was understood. */
  missed: Stretch[];
}

interface Recording {
  path: string;
  /** Where somebody speaks. */
  speech: readonly Stretch[];
  /** By its code, if it is known. */
  language?: string | undefined;
  /** What ended before this second was heard the last time. */
  from?: number;
}

/** What is said in a recording, piece by piece, whatever its length. */
export async function* hearRecording(
  listener: HiredListener,
  { path, speech, language, from = 0 }: Recording,
): AsyncGenerator<HeardPiece> {
  const pieces = await SoundFile.open(path, (sound) => cutAtPauses(sound, speech));
  if (!pieces) throw unreadable();
  for (const piece of pieces) {
    if (piece.end <= from) continue;
    const extract = { path, start: Math.max(0, piece.start - AROUND_S), end: piece.end + AROUND_S };
    const heard = await listenSurely(listener, extract, language);
    yield { ...piece, ...heard, missed: without(speech, heard.lines, piece) };
  }
}

/** What of the speech in a piece none of the lines touches. */
const without = (speech: readonly Stretch[], lines: readonly Stretch[], piece: Stretch): Stretch[] =>
  speech
    .filter(({ start, end }) => start < piece.end && end > piece.start)
    .map(({ start, end }) => ({ start: Math.max(start, piece.start), end: Math.min(end, piece.end) }))
    .filter(({ start, end }) => !lines.some((line) => line.start < end && line.end > start));
