import { resample } from '#shared/utils/resample.ts';
import { BINS, Spectrogram } from './spectrogram.ts';

const RATE = 24_000;
/** Loudness in ranges that are as wide as an ear's, up to where recordings of films still agree. */
const BANDS = 24;
const HERTZ = { lowest: 120, highest: 7000 };
/** The coarse waves of loudness across the ranges come from mouth and throat, the finer ones from the melody. */
const WAVES = 12;
/** Quieter moments, against the loudest ones, hold more of the room than of the voice. */
const LOUD_DB = 25;

const pitchSteps = (hertz: number) => Math.log(1 + hertz / 700);
const bandWidth = (pitchSteps(HERTZ.highest) - pitchSteps(HERTZ.lowest)) / (BANDS + 1);
/** For each bin its place among the middles of the bands. */
const places = Float64Array.from(
  { length: BINS },
  (_, bin) => (pitchSteps((bin / (BINS - 1)) * (RATE / 2)) - pitchSteps(HERTZ.lowest)) / bandWidth - 1,
);
const waves = Array.from({ length: WAVES }, (_, wave) =>
  Float64Array.from({ length: BANDS }, (_, band) => Math.cos((Math.PI * (wave + 1) * (band + 0.5)) / BANDS) / BANDS),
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
  const spectrogram = new Spectrogram(resample(samples, sampleRate, RATE));
  const heard = Array.from({ length: spectrogram.frames }, (_, frame) => momentOf(spectrogram, frame));
  const levels = heard.map(({ level }) => level).sort((one, other) => one - other);
  const quiet = (levels[Math.floor(levels.length * 0.95)] ?? 0) - LOUD_DB;
  const sums = new Float64Array(WAVES);
  const products = new Float64Array(WAVES * WAVES);
  let moments = 0;
  for (const { shape, level } of heard) {
    if (level <= quiet) continue;
    moments++;
    for (let i = 0; i < WAVES; i++) {
      sums[i]! += shape[i]!;
      for (let j = 0; j <= i; j++) products[i * WAVES + j]! += shape[i]! * shape[j]!;
    }
  }
  return complete(moments, sums, products);
}

function momentOf({ real, imaginary }: Spectrogram, frame: number) {
  const bands = new Float64Array(BANDS).fill(1e-6);
  let energy = 1e-9;
  for (let bin = 0; bin < BINS; bin++) {
    const power = real[frame * BINS + bin]! ** 2 + imaginary[frame * BINS + bin]! ** 2;
    energy += power;
    const band = Math.floor(places[bin]!);
    const share = places[bin]! - band;
    if (band >= 0 && band < BANDS) bands[band]! += power * (1 - share);
    if (band >= -1 && band < BANDS - 1) bands[band + 1]! += power * share;
  }
  const loud = bands.map(Math.log);
  const shape = waves.map((wave) => wave.reduce((sum, value, band) => sum + value * loud[band]!, 0));
  return { shape, level: 10 * Math.log10(energy) };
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
