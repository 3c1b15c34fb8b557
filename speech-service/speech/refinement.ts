import { clamp } from '#shared/utils/clamp.ts';
import { gainsOf, gainsTowards } from './colour.ts';
import { randomFrom } from '../sound/random.ts';
import { BINS, Spectrogram } from '../sound/spectrogram.ts';

/** How a take is built, as its settings say. */
export interface Craft {
  seed: number;
  /** How often the sound is refined. */
  steps: number;
  /** How clearly the voice's own character stands out; 2 leaves it as it is. */
  guidance: number;
  /** From 0 to 1: how late the finer parts of the sound get their share of the steps. */
  timing: number;
  /** From 0 to 10: how freely pace and melody move. */
  order: number;
  /** From 0 to 2: how far the timbre strays. */
  variation: number;
  /** From 0 to 10: from the coarse, dark parts of the sound to the fine, bright ones. */
  balance: number;
  denoise: boolean;
  polish: boolean;
}

export const USUAL_CRAFT: Craft = {
  seed: 0,
  steps: 16,
  guidance: 2,
  timing: 0.1,
  order: 5,
  variation: 0,
  balance: 5,
  denoise: true,
  polish: true,
};

/** Each step goes a little further than the last one led. */
const SWING = 0.9;

/**
 * How much of the waves' order the first draft leaves open, for the steps to find: from 0 to 1. What people have said
 * sounds best as they said it.
 */
const OPEN = { recorded: 0.2, synthetic: 0.8 };

interface Timbre {
  /** The strength of each range that the voice shall have, in decibels. */
  colour?: readonly number[] | undefined;
  /** How much louder than it is everything shall be that lies above the ranges, in decibels. */
  hisses: number;
  /** Whether somebody recorded lends the voice, whose hisses are sharp enough by themselves. */
  isRecorded: boolean;
}

/** Gives speech its timbre. Its spectrum is shaped first; then, step by step, the waves are found that fit it. */
export function refine(samples: Float32Array, timbre: Timbre, craft: Craft) {
  const random = randomFrom(craft.seed);
  const open = timbre.isRecorded ? OPEN.recorded : OPEN.synthetic;
  const sound = new Spectrogram(samples);
  const { real, imaginary } = sound;
  const wanted = shape(sound, timbre, craft, random);
  for (let at = 0; at < wanted.length; at++) {
    const turn = (random() * 2 - 1) * Math.PI * open;
    const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
    const [re, im] = [real[at]!, imaginary[at]!];
    const scale = wanted[at]! / (Math.sqrt(re * re + im * im) + 1e-9);
    real[at] = (re * cos - im * sin) * scale;
    imaginary[at] = (re * sin + im * cos) * scale;
  }
  const last = { real: new Float32Array(real.length), imaginary: new Float32Array(real.length) };
  for (let step = 1; step <= craft.steps; step++) {
    const reached = Math.min(1, step / craft.steps / Math.max(craft.timing, 1e-3));
    const coarse = Math.ceil(BINS * reached * reached);
    const drafted = coarse < BINS ? { real: real.slice(), imaginary: imaginary.slice() } : undefined;
    sound.synthesise();
    sound.analyse();
    for (let start = 0; start < wanted.length; start += BINS) {
      for (let at = start; at < start + coarse; at++) {
        const [re, im] = [real[at]!, imaginary[at]!];
        const x = re + SWING * (re - last.real[at]!);
        const y = im + SWING * (im - last.imaginary[at]!);
        last.real[at] = re;
        last.imaginary[at] = im;
        const scale = wanted[at]! / (Math.sqrt(x * x + y * y) + 1e-9);
        real[at] = x * scale;
        imaginary[at] = y * scale;
      }
      if (drafted) {
        const [from, to] = [start + coarse, start + BINS];
        real.set(drafted.real.subarray(from, to), from);
        imaginary.set(drafted.imaginary.subarray(from, to), from);
      }
    }
  }
  sound.synthesise();
  return sound.samples;
}

/** Of the coarse ranges of a timbre. */
const BRIGHTNESS = [-2.5, -1.5, -0.5, 0.5, 1.5, 2.5];

/** The strength that each part of the sound shall have. */
function shape(sound: Spectrogram, { colour, hisses, isRecorded }: Timbre, craft: Craft, random: () => number) {
  const { frames, real, imaginary } = sound;
  const towards = colour && gainsTowards(sound, colour, isRecorded);
  const tilt = (craft.balance - 5) * 0.8;
  const ranges = BRIGHTNESS.map((bright) => {
    const stray = (random() * 2 - 1) * craft.variation * 5;
    return stray + tilt * bright * 0.8;
  });
  const gains = gainsOf(ranges, ranges.at(-1)! + hisses).map((gain, bin) => gain * (towards?.[bin] ?? 1));
  const contrast = (craft.guidance - 2) * 0.12;
  const wanted = new Float32Array(frames * BINS);
  for (let frame = 0; frame < frames; frame++) {
    const start = frame * BINS;
    let energy = 1e-12;
    for (let at = start; at < start + BINS; at++) energy += real[at]! ** 2 + imaginary[at]! ** 2;
    const middle = Math.sqrt(energy / BINS);
    for (let bin = 0; bin < BINS; bin++) {
      const level = Math.hypot(real[start + bin]!, imaginary[start + bin]!);
      const character = contrast === 0 ? 1 : clamp((level + 1e-9) / middle, 0.01, 100) ** contrast;
      wanted[start + bin] = level * character * gains[bin]!;
    }
  }
  return wanted;
}
