import { BINS, Spectrogram } from '../sound/spectrogram.ts';

/** Wider than from one harmonic of a voice to the next. */
const REACH = 8;
/** Below here, in bins, a whisper has hardly any sound. */
const LOWEST = 28;

/** The same words with breath in place of the voice: the mouth stays, the harmonics go. */
export function whisper(samples: Float32Array): Float32Array {
  const sound = new Spectrogram(samples);
  const { real, imaginary } = sound;
  const noise = new Spectrogram(Float32Array.from(samples, (_, at) => hiss(at)));
  for (let start = 0; start < real.length; start += BINS) {
    const sums = new Float64Array(BINS + 1);
    for (let bin = 0; bin < BINS; bin++)
      sums[bin + 1] = sums[bin]! + real[start + bin]! ** 2 + imaginary[start + bin]! ** 2;
    for (let bin = 0; bin < BINS; bin++) {
      const [from, to] = [Math.max(0, bin - REACH), Math.min(BINS, bin + REACH + 1)];
      const level = Math.sqrt((sums[to]! - sums[from]!) / (to - from)) * Math.min(1, bin / LOWEST) ** 2;
      real[start + bin] = noise.real[start + bin]! * level;
      imaginary[start + bin] = noise.imaginary[start + bin]! * level;
    }
  }
  sound.synthesise();
  return sound.samples;
}

/** Always the same, so that a text always sounds the same. */
const hiss = (at: number) => {
  const wave = Math.sin(at * 12.9898) * 43_758.5453;
  return (wave - Math.floor(wave) - 0.5) * 0.2;
};
