import { join } from 'node:path';
import type { SoundFormat } from '#shared/wire/client-speech.ts';
import { file } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { convertMedia } from '../media/media.ts';

/** Those that only ffmpeg writes. */
const CONVERTED = {
  opus: { type: 'audio/ogg', output: ['-c:a', 'libopus', '-b:a', '64k', '-f', 'ogg'] },
  aac: { type: 'audio/aac', output: ['-c:a', 'aac', '-b:a', '128k', '-f', 'adts'] },
  flac: { type: 'audio/flac', output: ['-c:a', 'flac', '-f', 'flac'] },
};

/** Answers with a take in the format that is wished for. */
export async function inFormat({ service, signal, folder }: Call, wav: string, format: Exclude<SoundFormat, 'pcm'>) {
  if (format === 'wav') return file(wav, 'audio/wav');
  const path = join(await folder(), `speech.${format}`);
  if (format === 'mp3') {
    await service.workshop.run('encodeMp3', { from: wav, to: path }, signal);
    return file(path, 'audio/mpeg');
  }
  const { type, output } = CONVERTED[format];
  // A take's notes hold all that it says.
  await convertMedia(path, { inputs: [wav], output: ['-map_metadata', '-1', ...output], signal });
  return file(path, type);
}
