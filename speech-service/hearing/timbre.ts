import { resample } from '#shared/utils/resample.ts';
import { EAR_RANGES, loudMomentsOf } from '../sound/ear-ranges.ts';
import { Spectrogram } from '../sound/spectrogram.ts';

const RATE = 24_000;
/** The coarse waves of loudness across the ranges come from mouth and throat, the finer ones from the melody. */
const WAVES = 12;
const waves = Array.from({ length: WAVES }, (_, wave) =>
  Float64Array.from(
    { length: EAR_RANGES },
    (_, range) => Math.cos((Math.PI * (wave + 1) * (range + 0.5)) / EAR_RANGES) / EAR_RANGES,
  ),
);

/** How a voice sounds on the whole, whatever it says: where the sounds of its speech lie, and how they belong together. */
export interface Timbre {
  moments: number;
  sums: Float64Array;
  products: Float64Array;
  /** How widely its sounds are scattered, times their number. */
  scatter: number;
}

export function timbreOf(samples: Float32Array, sampleRate: number): Timbre {
  const moments = loudMomentsOf(new Spectrogram(resample(samples, sampleRate, RATE)));
  const sums = new Float64Array(WAVES);
  const products = new Float64Array(WAVES * WAVES);
  for (const loud of moments) {
    const shape = waves.map((wave) => wave.reduce((sum, value, range) => sum + value * loud[range]!, 0));
    for (let i = 0; i < WAVES; i++) {
      sums[i]! += shape[i]!;
      for (let j = 0; j <= i; j++) products[i * WAVES + j]! += shape[i]! * shape[j]!;
    }
  }
  return complete(moments.length, sums, products);
}

const complete = (moments: number, sums: Float64Array, products: Float64Array): Timbre => ({
  moments,
  sums,
  products,
  scatter: moments * scatterOf(moments, sums, products),
});

/** The logarithm of the determinant of their covariance. */
function scatterOf(moments: number, sums: Float64Array, products: Float64Array) {
  const root = new Float64Array(WAVES * WAVES);
  let logarithm = 0;
  for (let i = 0; i < WAVES; i++)
    for (let j = 0; j <= i; j++) {
      let rest = products[i * WAVES + j]! / moments - (sums[i]! / moments) * (sums[j]! / moments);
      for (let k = 0; k < j; k++) rest -= root[i * WAVES + k]! * root[j * WAVES + k]!;
      if (i !== j) root[i * WAVES + j] = rest / root[j * WAVES + j]!;
      else {
        // Of a few moments, or of a hum, some direction may have no width at all.
        root[i * WAVES + i] = Math.sqrt(Math.max(rest, 0) + 1e-3);
        logarithm += 2 * Math.log(root[i * WAVES + i]!);
      }
    }
  return logarithm;
}

/** What a voice has of its own: the middle of its sounds, and how each two directions belong together. */
const TRAITS = WAVES + (WAVES * (WAVES + 1)) / 2;

/**
 * How much worse one voice explains two sounds than two voices do, against what two voices explain better by chance alone
 * (the Bayesian information criterion).
 */
export function differenceOf(one: Timbre, other: Timbre): number {
  const moments = one.moments + other.moments;
  const add = (a: Float64Array, b: Float64Array) => a.map((value, i) => value + b[i]!);
  const both = complete(moments, add(one.sums, other.sums), add(one.products, other.products));
  return (both.scatter - one.scatter - other.scatter) / (TRAITS * Math.log(moments));
}
