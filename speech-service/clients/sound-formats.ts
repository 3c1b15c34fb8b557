import { join } from 'node:path';
import { Readable } from 'node:stream';
import { setImmediate as letOthersWork } from 'node:timers/promises';
import type { SoundFormat } from '#shared/wire/client-speech.ts';
import { file } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { convertComing, convertMedia } from '../media/media.ts';
import { mp3Pieces } from '../sound/mp3-pieces.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { formatOf, readSamples, wavFrame } from '../sound/wav.ts';

const TYPES: Readonly<Record<SoundFormat, string>> = {
  mp3: 'audio/mpeg',
  opus: 'audio/ogg',
  aac: 'audio/aac',
  flac: 'audio/flac',
  wav: 'audio/wav',
  pcm: 'audio/pcm',
};
export const typeOf = (format: SoundFormat): string => TYPES[format];

/** Those that only ffmpeg writes. */
const CONVERTED = {
  opus: ['-c:a', 'libopus', '-b:a', '64k', '-f', 'ogg'],
  aac: ['-c:a', 'aac', '-b:a', '128k', '-f', 'adts'],
  flac: ['-c:a', 'flac', '-f', 'flac'],
};

/** Answers with a finished take, in a format whose files tell their length at the beginning. */
export async function inFormat({ signal, folder }: Call, wav: string, format: 'wav' | 'flac') {
  if (format === 'wav') return file(wav, typeOf(format));
  const path = join(await folder(), `speech.${format}`);
  // A take's notes hold all that it says.
  await convertMedia(path, { inputs: [wav], output: ['-map_metadata', '-1', ...CONVERTED[format]], signal });
  return file(path, typeOf(format));
}

const SOUND = formatOf(16, OUTPUT_RATE);
/** What a header says of a sound whose end nobody knows yet: as much as it can. */
const OPEN_LENGTH = 2 ** 32 - 64;

async function* wavPieces(samples: Readable) {
  yield wavFrame(SOUND, OPEN_LENGTH).header;
  yield* samples;
}

/** A second of sound. */
const BLOCK_BYTES = 2 * OUTPUT_RATE;

async function* blocksOf(samples: Readable) {
  for await (const piece of samples as AsyncIterable<Buffer>)
    for (let at = 0; at < piece.length; at += BLOCK_BYTES) {
      yield readSamples(piece.subarray(at, at + BLOCK_BYTES), SOUND);
      await letOthersWork();
    }
}

/** Writes a take in any format while it is being spoken. `notes` are those of the take. */
export function asSpoken(
  format: SoundFormat,
  samples: Readable,
  notes: Record<string, string>,
  signal: AbortSignal,
): Readable {
  if (format === 'pcm') return samples;
  if (format === 'wav') return Readable.from(wavPieces(samples));
  if (format === 'mp3') return Readable.from(mp3Pieces(blocksOf(samples), { sampleRate: OUTPUT_RATE, notes }));
  return convertComing(samples, { sampleRate: OUTPUT_RATE, output: CONVERTED[format], signal });
}
