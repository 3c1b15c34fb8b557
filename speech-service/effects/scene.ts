import { between, type Partial, type Random } from './craft.ts';

export const GROUNDS = {
  metal: /\b(tin|metal|steel|iron)\b/,
  wood: /\b(wood\w*|floorboards?|parquet|planks?)\b/,
  gravel: /\b(gravel|stones?|pebbles?|sand)\b/,
  snow: /\bsnow\w*\b/,
  leaves: /\b(leaves|forest floor|grass)\b/,
  glass: /\b(glass|windows?)\b/,
};
export type Ground = keyof typeof GROUNDS;

/** How a sound is wanted. */
export interface Scene {
  seconds: number;
  random: Random;
  /** Above 1 faster than usual. */
  pace: number;
  /** Above 1 heavier than usual. */
  weight: number;
  /** How often, where the description tells. */
  times: number | undefined;
  /** What it falls or walks on. */
  ground: Ground | undefined;
}

export interface Sound {
  name: string;
  words: RegExp;
  /** Given for what happens once, unless the description has a number or one of these words, or repeats it. */
  several?: RegExp;
  make: (output: Float32Array, scene: Scene) => void;
}

/** When something happens again and again, so many seconds apart: as often as there is time for, or as is wanted. */
export function* moments({ seconds, random, pace, times }: Scene, every: number, unevenness = 0): Generator<number> {
  const apart = every / pace;
  // What begins too late would be cut off.
  const last = Math.max(0.03, times ? seconds : seconds - apart * 0.7);
  for (let at = 0.03, count = 0; count < (times ?? Infinity) && at <= last; count++) {
    yield at;
    at += apart * between(random, 1 - unevenness, 1 + unevenness);
  }
}

const tones = (decay: number, ...hertz: number[]): Partial[] =>
  hertz.map((one, i) => ({ hertz: one, decay: decay / (1 + i * 0.5), level: 1 / (1 + i * 0.7) }));

/** How things ring that are hit. */
export const RINGS = {
  wood: tones(0.035, 190, 410, 760),
  metal: tones(0.07, 830, 1710, 2590, 4130),
  glass: tones(0.12, 2350, 4120, 6380),
  bell: [
    { hertz: 0.5, decay: 3.2, level: 0.5 },
    { hertz: 1, decay: 2.6, level: 0.8 },
    { hertz: 1.19, decay: 1.9, level: 0.7 },
    { hertz: 1.5, decay: 1.3, level: 0.4 },
    { hertz: 2, decay: 1.5, level: 0.8 },
    { hertz: 2.74, decay: 0.7, level: 0.35 },
    { hertz: 4.07, decay: 0.35, level: 0.25 },
  ],
};

export const tuned = (partials: readonly Partial[], hertz: number): Partial[] =>
  partials.map((partial) => ({ ...partial, hertz: partial.hertz * hertz }));
