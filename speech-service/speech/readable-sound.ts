import { convertMedia, examineMedia } from '../media/media.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { SoundFile } from './sound-file.ts';
import { RATES } from './wav.ts';

const LONGEST_S = 6 * 3600;
const RATE = 48_000;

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

/**
 * The sound of any recording or film as a WAV file; what is none yet becomes one, beside the original unless told.
 * Where a file doesn't tell its length, no more than `longest` seconds are converted before it is refused.
 */
export async function readableSound(
  path: string,
  signal: AbortSignal,
  converted = `${path}.wav`,
  longest = LONGEST_S,
): Promise<string> {
  const seconds = await SoundFile.open(path, (sound) => sound.seconds);
  const wav = seconds === undefined ? await convert(path, converted, signal, longest) : { path, seconds };
  if (wav.seconds === 0) throw unreadable();
  if (wav.seconds > longest) throw tooLong(longest);
  return wav.path;
}

async function convert(source: string, path: string, signal: AbortSignal, longest: number) {
  const { seconds, tracks } = await examineMedia(source, signal);
  // A damaged header can make hours of a moment.
  const { sampleRate } = tracks.find(({ kind }) => kind === 'audio') ?? {};
  if (sampleRate !== undefined && sampleRate < RATES.low) throw unreadable();
  if (seconds > longest) throw tooLong(longest);
  const output = ['-map', '0:a:0', '-vn', '-ac', '1', '-ar', String(RATE), '-t', String(longest + 1), '-f', 'wav'];
  await convertMedia(path, { inputs: [source], output, signal });
  return { path, seconds: (await SoundFile.open(path, (sound) => sound.seconds)) ?? 0 };
}
