/** Tools that sounds are made of: filters, curves, strikes, bursts and calls. */

export const RATE = 44_100;
export type Random = () => number;

export const between = (random: Random, low: number, high: number): number => low + (high - low) * random();

/** Parts a sound into what lies below, around and above a frequency, which may move. */
export class Filter {
  low = 0;
  band = 0;
  high = 0;
  readonly #damping: number;
  #g = 0;
  #a = 0;
  #one = 0;
  #two = 0;

  constructor(hertz: number, sharpness = 0.7) {
    this.#damping = 1 / sharpness;
    this.tune(hertz);
  }

  tune(hertz: number): void {
    this.#g = Math.tan((Math.PI * Math.min(hertz, RATE * 0.45)) / RATE);
    this.#a = 1 / (1 + this.#g * (this.#g + this.#damping));
  }

  take(sample: number): this {
    const rest = sample - this.#two;
    this.band = this.#a * (this.#one + this.#g * rest);
    this.low = this.#two + this.#g * this.band;
    this.#one = 2 * this.band - this.#one;
    this.#two = 2 * this.low - this.#two;
    this.high = sample - this.#damping * this.band - this.low;
    return this;
  }
}

/** A curve over time that wanders between two values, so many times a second. */
export function wander(random: Random, seconds: number, perSecond: number, low: number, high: number) {
  const points = Float32Array.from({ length: Math.ceil(seconds * perSecond) + 2 }, () => between(random, low, high));
  return (at: number): number => {
    const place = at * perSecond;
    const before = Math.min(points.length - 2, Math.floor(place));
    const share = 0.5 - 0.5 * Math.cos(Math.PI * Math.min(1, place - before));
    return points[before]! * (1 - share) + points[before + 1]! * share;
  };
}

/** So often filters and levels follow their curves. */
const STEP = 32;

interface Hiss {
  /** Of the part that is heard, in hertz: a value, or one for each moment. */
  hertz: number | ((at: number) => number);
  sharpness?: number;
  part?: 'low' | 'band' | 'high';
  level?: (at: number) => number;
}

/** Noise with a colour and a loudness that may change all the time: wind, water, fire, crowds. */
export function hiss(output: Float32Array, random: Random, { hertz, sharpness, part = 'band', level }: Hiss): void {
  const filter = new Filter(typeof hertz === 'number' ? hertz : hertz(0), sharpness);
  let loud = 1;
  for (let i = 0; i < output.length; i++) {
    if (i % STEP === 0) {
      if (typeof hertz !== 'number') filter.tune(hertz(i / RATE));
      loud = level?.(i / RATE) ?? 1;
    }
    output[i]! += filter.take(random() * 2 - 1)[part] * loud;
  }
}

interface Burst {
  hertz: number;
  sharpness?: number;
  part?: 'low' | 'band' | 'high';
  /** Until it is down to a third, in seconds. */
  decay: number;
  level: number;
  /** Until it is at its loudest. */
  rise?: number;
}

/** A short piece of noise: a drop, a crackle, a clap, a thud. */
export function burst(output: Float32Array, random: Random, at: number, wish: Burst): void {
  const { hertz, sharpness, part = 'band', decay, level, rise = 0.001 } = wish;
  const filter = new Filter(hertz, sharpness);
  const start = Math.round(at * RATE);
  const end = Math.min(output.length, start + Math.round((rise + decay * 7) * RATE));
  for (let i = Math.max(0, start); i < end; i++) {
    const time = (i - start) / RATE;
    const loud = time < rise ? time / rise : Math.exp((rise - time) / decay);
    output[i]! += filter.take(random() * 2 - 1)[part] * loud * level;
  }
}

export interface Partial {
  hertz: number;
  decay: number;
  level: number;
  /** How many octaves it slides while it sounds. */
  slide?: number;
}

/** Something is hit, and rings with its own tones: wood, metal, glass, a skin, a drop in water. */
export function strike(output: Float32Array, at: number, partials: readonly Partial[], level = 1): void {
  const start = Math.round(at * RATE);
  for (const { hertz, decay, level: own, slide = 0 } of partials) {
    const length = Math.round(decay * 7 * RATE);
    let turn = 0;
    for (let i = 0; i < length && start + i < output.length; i++) {
      const time = i / RATE;
      if (start + i >= 0)
        output[start + i]! += Math.sin(turn) * Math.exp(-time / decay) * Math.min(1, time / 0.0015) * own * level;
      turn += (2 * Math.PI * hertz * (slide ? 2 ** (slide * Math.min(1, time / decay / 3)) : 1)) / RATE;
    }
  }
}

interface Call {
  seconds: number;
  /** The pitch in hertz, from the beginning (0) to the end (1). */
  pitch: (share: number) => number;
  level?: number;
  /** Where the mouth or the pipe rings; without it a pure tone. */
  throat?: (share: number) => number;
  sharpness?: number;
  /** How much of it is breath, from 0 to 1. */
  breath?: number;
  /** From silence to full loudness and back, as shares of the length. */
  edge?: number;
}

/** A voice without words: an animal, a siren, a whistle, an engine. */
export function call(output: Float32Array, random: Random, at: number, wish: Call): void {
  const { seconds, pitch, level = 1, throat, sharpness = 3, breath = 0, edge = 0.15 } = wish;
  const filter = new Filter(throat?.(0) ?? 1000, sharpness);
  const start = Math.round(at * RATE);
  const length = Math.round(seconds * RATE);
  let turn = 0;
  for (let i = 0; i < length && start + i < output.length; i++) {
    const share = i / length;
    if (throat && i % STEP === 0) filter.tune(throat(share));
    turn += pitch(share) / RATE;
    turn -= Math.floor(turn);
    const loud = Math.min(1, share / edge, (1 - share) / edge) * level;
    const source = throat ? turn * 2 - 1 : Math.sin(2 * Math.PI * turn);
    const sound = source * (1 - breath) + (random() * 2 - 1) * breath;
    if (start + i >= 0) output[start + i]! += (throat ? filter.take(sound).band : sound) * loud;
  }
}

/** A room around a sound; `size` from 0 to 1. */
export function echo(samples: Float32Array, size: number, share: number): void {
  const wet = new Float32Array(samples.length);
  for (const [i, milliseconds] of [29.7, 37.1, 41.1, 43.7].entries()) {
    const delay = new Float32Array(Math.round((milliseconds * (0.6 + size) * RATE) / 1000));
    const left = 0.7 + 0.2 * size - i * 0.01;
    let dull = 0;
    for (let at = 0; at < samples.length; at++) {
      const place = at % delay.length;
      const back = delay[place]!;
      dull += (back - dull) * 0.45;
      delay[place] = samples[at]! + dull * left;
      wet[at]! += back * 0.25;
    }
  }
  for (let at = 0; at < samples.length; at++) samples[at] = samples[at]! * (1 - share * 0.5) + wet[at]! * share;
}
