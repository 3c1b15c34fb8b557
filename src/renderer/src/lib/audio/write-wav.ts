import { wavHeader } from '#shared/utils/wav-header.ts';

/** One channel of samples from -1 to 1 as a 16-bit recording. */
export function writeWav(samples: Float32Array, sampleRate: number): Blob {
  const data = new Int16Array(samples.length);
  samples.forEach((sample, place) => (data[place] = Math.round(0x7fff * Math.min(1, Math.max(-1, sample)))));
  const header = wavHeader({ channels: 1, sampleRate, bits: 16, float: false }, data.byteLength);
  return new Blob([header, data], { type: 'audio/wav' });
}
