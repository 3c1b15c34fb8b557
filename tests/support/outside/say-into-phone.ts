import { resample } from '#shared/utils/resample.ts';
import { LINE_RATE } from '#speech/sound/rates.ts';
import { readSamples, readWav } from '#speech/sound/wav.ts';

/** A take of the service that answers there, as somebody says it into their phone. Its words are known there. */
export async function sayIntoPhone(address: string, text: string): Promise<Int16Array> {
  const body = new FormData();
  for (const [name, value] of Object.entries({ text, instruct: 'male, elderly', seed: '3' })) body.set(name, value);
  const answer = await fetch(`${address}/generate`, { method: 'POST', body });
  const file = Buffer.from(await answer.arrayBuffer());
  const wav = readWav(file)!;
  const samples = readSamples(file.subarray(wav.start, wav.start + wav.length), wav);
  return Int16Array.from(resample(samples, wav.sampleRate, LINE_RATE), (sample) => sample * 32_767);
}
