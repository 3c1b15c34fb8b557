import { PassThrough } from 'node:stream';
import { pieces } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { OUTPUT_RATE } from '../speech/rates.ts';
import { formatOf, wavFrame } from '../speech/wav.ts';
import { type ClientWish, speakForClient } from './speak-for-client.ts';

/** What a header says of a sound whose end nobody knows yet: as much as it can. */
const OPEN_LENGTH = 2 ** 32 - 64;

/** Answers as soon as the first words are spoken. What is refused before that is told like any other refusal. */
export async function speakAtOnce(call: Call, wish: ClientWish, format: 'wav' | 'pcm') {
  const sound = new PassThrough();
  // Whoever sends it hears of a failure, too.
  sound.on('error', () => {});
  if (format === 'wav') sound.write(wavFrame(formatOf(16, OUTPUT_RATE), OPEN_LENGTH).header);
  await new Promise<void>((begin, refuse) => {
    const hear = (samples: Uint8Array) => {
      sound.write(samples);
      begin();
    };
    speakForClient(call, wish, hear).then(
      () => sound.end(),
      (error: Error) => {
        sound.destroy(error);
        refuse(error);
      },
    );
  });
  return pieces(sound, `audio/${format}`);
}
