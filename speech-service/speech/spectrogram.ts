import { Fourier } from './fourier.ts';

const SIZE = 1024;
const HOP = SIZE / 4;
const BEFORE = SIZE - HOP;
export const BINS = SIZE / 2 + 1;

/** What the overlapping squares of the window add up to. */
const OVERLAP = 1.5;

const fourier = new Fourier(SIZE);
const window = Float64Array.from({ length: SIZE }, (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / SIZE));
const back = window.map((weight) => weight / SIZE / OVERLAP);

const one = new Float64Array(SIZE);
const other = new Float64Array(SIZE);

/** A sound as the spectra of overlapping moments, `BINS` values each. */
export class Spectrogram {
  readonly frames: number;
  readonly real: Float32Array;
  readonly imaginary: Float32Array;
  /** The sound, with room around it for the moments that reach beyond its ends. */
  readonly #sound: Float32Array<ArrayBuffer>;
  readonly #length: number;

  constructor(samples: Float32Array) {
    this.#length = samples.length;
    // An even number: two moments share one transform.
    this.frames = Math.ceil((samples.length + BEFORE) / HOP / 2) * 2;
    this.real = new Float32Array(this.frames * BINS);
    this.imaginary = new Float32Array(this.frames * BINS);
    this.#sound = new Float32Array((this.frames - 1) * HOP + SIZE);
    this.#sound.set(samples, BEFORE);
    this.analyse();
  }

  get samples() {
    return this.#sound.slice(BEFORE, BEFORE + this.#length);
  }

  /** From the sound to its spectra. */
  analyse() {
    const { frames, real, imaginary } = this;
    const sound = this.#sound;
    for (let frame = 0; frame < frames; frame += 2) {
      const start = frame * HOP;
      for (let i = 0; i < SIZE; i++) {
        const weight = window[i]!;
        one[i] = sound[start + i]! * weight;
        other[i] = sound[start + HOP + i]! * weight;
      }
      fourier.transform(one, other);
      const first = frame * BINS;
      const second = first + BINS;
      for (let k = 0; k < BINS; k++) {
        const mirror = (SIZE - k) % SIZE;
        const a = one[k]!;
        const b = other[k]!;
        const c = one[mirror]!;
        const d = other[mirror]!;
        real[first + k] = (a + c) / 2;
        imaginary[first + k] = (b - d) / 2;
        real[second + k] = (b + d) / 2;
        imaginary[second + k] = (c - a) / 2;
      }
    }
  }

  /** From the spectra to the sound that fits them best. */
  synthesise() {
    const { frames, real, imaginary } = this;
    const sound = this.#sound.fill(0);
    for (let frame = 0; frame < frames; frame += 2) {
      const first = frame * BINS;
      const second = first + BINS;
      for (let k = 0; k < BINS; k++) {
        const a = real[first + k]!;
        const b = imaginary[first + k]!;
        const c = real[second + k]!;
        const d = imaginary[second + k]!;
        const mirror = (SIZE - k) % SIZE;
        // Both parts exchanged turn the transform round.
        other[k] = a - d;
        one[k] = b + c;
        other[mirror] = a + d;
        one[mirror] = c - b;
      }
      fourier.transform(one, other);
      const start = frame * HOP;
      for (let i = 0; i < SIZE; i++) {
        const weight = back[i]!;
        sound[start + i] = sound[start + i]! + other[i]! * weight;
        sound[start + HOP + i] = sound[start + HOP + i]! + one[i]! * weight;
      }
    }
  }
}
