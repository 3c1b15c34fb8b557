import { convertMedia, examineMedia, inTime } from '../media/media.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { SoundFile } from './sound-file.ts';
import { RATES } from './wav.ts';

const LONGEST_S = 6 * 3600;
const RATE = 48_000;
/** Less than that is what an encoder puts before a sound. */
const LATE_S = 0.05;
/** Where recordings were joined as they are, time begins anew. What lies before its end so far would be left out. */
const ONWARDS = "asetpts='st(0,if(lt(PTS+ld(0)+SR,ld(1)),ld(1)-PTS,ld(0)));st(1,PTS+ld(0)+NB_SAMPLES);PTS+ld(0)'";

export const unreadable = () =>
  new Refusal(
    422,
    say('This file holds no sound that can be read. It may be damaged, or something else than a recording'),
    {
      docs_topic: 'INVALID_MEDIA_FILE',
    },
  );

export const tooLong = (longest: number) =>
  new Refusal(
    413,
    longest < 3600
      ? say('This recording is longer than {{minutes}} minutes. Cut it into parts', { minutes: longest / 60 })
      : say('This recording is longer than {{hours}} hours. Cut it into parts', { hours: longest / 3600 }),
  );

interface Wish {
  /** Where it goes; beside the original unless told. */
  to?: string;
  /** In seconds. Where a file doesn't tell its length, no more than that is converted before it is refused. */
  longest?: number;
}

/**
 * The sound of any recording or film as a WAV file; what is none yet becomes one. Everything is heard in it when a player has it
 * heard.
 */
export const readableSound = (path: string, signal: AbortSignal, wish: Wish = {}): Promise<string> =>
  makeReadable(path, signal, wish, true);

/** The same for a voice to be learnt: silence that isn't in the file would only take the place of speech. */
export const readableClip = (path: string, signal: AbortSignal, wish: Wish = {}): Promise<string> =>
  makeReadable(path, signal, wish, false);

async function makeReadable(
  path: string,
  signal: AbortSignal,
  { to = `${path}.wav`, longest = LONGEST_S }: Wish,
  isTimed: boolean,
): Promise<string> {
  const seconds = await SoundFile.open(path, (sound) => sound.seconds);
  const wav = seconds === undefined ? await convert(path, signal, { to, longest }, isTimed) : { path, seconds };
  if (wav.seconds === 0) throw unreadable();
  if (wav.seconds > longest) throw tooLong(longest);
  return wav.path;
}

async function convert(source: string, signal: AbortSignal, { to: path, longest }: Required<Wish>, isTimed: boolean) {
  const { seconds, tracks } = await examineMedia(source, signal);
  // A damaged header can make hours of a moment.
  const { sampleRate, begins = 0 } = tracks.find(({ kind }) => kind === 'audio') ?? {};
  if (sampleRate !== undefined && sampleRate < RATES.low) throw unreadable();
  if (seconds > longest) throw tooLong(longest);
  const filter = isTimed ? ['-af', `${ONWARDS},${inTime(begins > LATE_S ? begins : undefined)}`] : [];
  const format = ['-ac', '1', '-ar', String(RATE), '-t', String(longest + 1), '-f', 'wav'];
  await convertMedia(path, { inputs: [source], output: ['-map', '0:a:0', '-vn', ...filter, ...format], signal });
  return { path, seconds: (await SoundFile.open(path, (sound) => sound.seconds)) ?? 0 };
}
