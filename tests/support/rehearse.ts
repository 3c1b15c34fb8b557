/*
 * Asks the running service for a test call's sound and gives its samples on the 16-bit scale.
 */
import { expect } from 'vitest';
import type { TwilioTest } from '#shared/wire/telephony.ts';
import { readSamples, readWav } from '#speech/sound/wav.ts';
import type { Speech } from './speech.ts';

/** A text as it is heard on the phone, sample by sample. */
export async function rehearse(speech: Speech, wish: TwilioTest): Promise<number[]> {
  const answer = await speech.post('/api/integrations/twilio/test', wish);
  const file = Buffer.from(await answer.arrayBuffer());
  const wav = readWav(file)!;
  // Comes before the samples are read, so that a wrong format fails by itself and not as strange
  // numbers.
  expect(wav).toMatchObject({ sampleRate: 8000, channels: 1 });
  // Scales by 32,768, so 0.5 becomes 16,384.
  return [...readSamples(file.subarray(wav.start, wav.start + wav.length), wav)].map((sample) => sample * 2 ** 15);
}
