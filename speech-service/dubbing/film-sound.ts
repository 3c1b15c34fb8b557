import { replaceWhole } from '#node/files/replace-whole.ts';
import { convertMedia, inTime } from '../media/media.ts';
import type { Service } from '../service.ts';
import type { Stretch } from '../hearing/detector.ts';
import { unreadable } from '../sound/readable-sound.ts';
import { writeWavPieces } from '../sound/wav-pieces.ts';

export const SOUND_RATE = 48_000;
export const LONGEST_H = 6;
/** A film takes a while on a slow machine. */
export const LONG_RUN_S = LONGEST_H * 3600;
const PIECE_S = 20;

/** For ffmpeg. By itself it makes sound that has only a middle 3 dB quieter on its way to two sides. */
export const TO_TWO_SIDES = 'aformat=channel_layouts=mono|stereo,pan=stereo|c0=FL+FC|c1=FR+FC';

/** Who waits, and who is told how far it is, from 0 to 1. */
interface Wait {
  signal: AbortSignal;
  tell?: (share: number) => void;
}

interface FilmSound {
  isStereo: boolean;
  /** In seconds after the film does. */
  begins: number;
  /** The length of the film. */
  seconds: number;
}

/** Writes what is in the middle of a film's sound, or what its two sides hold beyond that. Both begin with the picture. */
export function extractSound(
  film: string,
  { part, isStereo, begins, seconds }: FilmSound & { part: 'middle' | 'sides' },
  to: string,
  { signal, tell }: Wait,
): Promise<void> {
  const mix = !isStereo ? 'c0' : part === 'middle' ? '0.5*c0+0.5*c1' : '0.5*c0-0.5*c1';
  const layout = isStereo ? 'stereo' : 'mono';
  const filter = `${inTime(begins)},aformat=channel_layouts=${layout},pan=mono|c0=${mix}`;
  const format = ['-ar', String(SOUND_RATE), '-t', String(LONG_RUN_S + 1), '-f', 'wav'];
  return convertMedia(to, {
    inputs: [film],
    output: ['-map', '0:a:0', '-vn', '-af', filter, ...format],
    seconds: LONG_RUN_S,
    signal,
    progress: (at) => tell?.(seconds > 0 ? at / seconds : 0),
  });
}

/** Writes what sounds behind the speech in a recording, a piece at a time. */
export const writeBackground = (
  { workshop }: Service,
  { path, speech, seconds }: { path: string; speech: readonly Stretch[]; seconds: number },
  to: string,
  { signal, tell }: Wait,
): Promise<void> =>
  replaceWhole(to, (draft) =>
    writeWavPieces(draft, { sampleRate: SOUND_RATE }, async (add) => {
      const pieces = piecesOf(speech, seconds);
      const make = (span: Stretch | undefined) => span && workshop.run('background', { path, ...span, speech }, signal);
      let next = make(pieces[0]);
      for (const [i, { end }] of pieces.entries()) {
        const now = next;
        // While one is written the next is in the making.
        next = make(pieces[i + 1]);
        next?.catch(() => {});
        const piece = await now;
        if (!piece) throw unreadable();
        await add(piece);
        tell?.(end / seconds);
      }
    }),
  );

/** Cut in pauses where it can be, since each piece has an estimate of its own of what is background. */
function piecesOf(speech: readonly Stretch[], seconds: number): Stretch[] {
  const pieces: Stretch[] = [];
  for (let start = 0; start < seconds;) {
    const wanted = start + PIECE_S;
    const spoken = speech.find((one) => one.start < wanted && one.end > wanted);
    const end = Math.min(seconds, spoken && spoken.end < wanted + PIECE_S ? spoken.end + 0.1 : wanted);
    pieces.push({ start, end });
    start = end;
  }
  return pieces;
}

/** Puts middle and sides together again. */
export function joinSides(middle: string, sides: string | undefined, to: string, signal: AbortSignal): Promise<void> {
  const filter = '[0:a][1:a]amerge=inputs=2,pan=stereo|c0=c0+c1|c1=c0-c1[a]';
  return convertMedia(to, {
    inputs: sides ? [middle, sides] : [middle],
    output: [
      ...(sides ? ['-filter_complex', filter, '-map', '[a]'] : []),
      '-c:a',
      'flac',
      '-sample_fmt',
      's16',
      '-f',
      'flac',
    ],
    seconds: LONG_RUN_S,
    signal,
  });
}
