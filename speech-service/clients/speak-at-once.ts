import { once } from 'node:events';
import { PassThrough } from 'node:stream';
import type { SoundFormat } from '#shared/wire/client-speech.ts';
import { pieces } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { asSpoken, typeOf } from './sound-formats.ts';
import { type ClientWish, speakForClient } from './speak-for-client.ts';

/** Answers as soon as the first words are spoken. What is refused before that is told like any other refusal. */
export async function speakAtOnce(call: Call, wish: ClientWish, format: SoundFormat) {
  // Whoever sends the answer hears of a failure, too.
  const ignore = () => {};
  const samples = new PassThrough().on('error', ignore);
  const notes = await new Promise<Record<string, string>>((begin, refuse) => {
    const hear = (piece: Uint8Array, ofTake: Record<string, string>) => {
      samples.write(piece);
      begin(ofTake);
    };
    speakForClient(call, wish, hear).then(
      () => samples.end(),
      (error: Error) => {
        samples.destroy(error);
        refuse(error);
      },
    );
  });
  const sound = asSpoken(format, samples, notes, call.signal).on('error', ignore);
  await once(sound, 'readable');
  return pieces(sound, typeOf(format));
}
