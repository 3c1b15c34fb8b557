import { Fourier } from './fourier.ts';

const USUAL_SIZE = 1024;
export const BINS = USUAL_SIZE / 2 + 1;

/** What the overlapping squares of the window add up to. */
const OVERLAP = 1.5;

function makeTools(size: number) {
  const window = Float64Array.from({ length: size }, (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / size));
  return {
    fourier: new Fourier(size),
    window,
    back: window.map((weight) => weight / size / OVERLAP),
    one: new Float64Array(size),
    other: new Float64Array(size),
  };
}
const tools = new Map<number, ReturnType<typeof makeTools>>();

/** A sound as the spectra of overlapping moments, `bins` values each: `BINS`, unless they are longer than usual. */
export class Spectrogram {
  readonly #size: number;
  readonly #tools: ReturnType<typeof makeTools>;
  readonly bins: number;
  readonly frames: number;
  readonly real: Float32Array;
  readonly imaginary: Float32Array;
  /** The sound, with room around it for the moments that reach beyond its ends. */
  readonly #sound: Float32Array<ArrayBuffer>;
  readonly #length: number;

  /** Longer moments, of a power of four, tell pitches apart more finely, and times less. */
  constructor(samples: Float32Array, size = USUAL_SIZE) {
    this.#size = size;
    if (!tools.has(size)) tools.set(size, makeTools(size));
    this.#tools = tools.get(size)!;
    this.bins = size / 2 + 1;
    this.#length = samples.length;
    // An even number: two moments share one transform.
    this.frames = Math.ceil((samples.length + this.#before) / this.hop / 2) * 2;
    this.real = new Float32Array(this.frames * this.bins);
    this.imaginary = new Float32Array(this.frames * this.bins);
    this.#sound = new Float32Array((this.frames - 1) * this.hop + size);
    this.#sound.set(samples, this.#before);
    this.analyse();
  }

  /** So many samples lie between the beginnings of two moments. */
  get hop() {
    return this.#size / 4;
  }

  get #before() {
    return this.#size - this.hop;
  }

  get samples() {
    return this.#sound.slice(this.#before, this.#before + this.#length);
  }

  /** From the sound to its spectra. */
  analyse() {
    const { frames, real, imaginary, bins, hop } = this;
    const size = this.#size;
    const { fourier, window, one, other } = this.#tools;
    const sound = this.#sound;
    for (let frame = 0; frame < frames; frame += 2) {
      const start = frame * hop;
      for (let i = 0; i < size; i++) {
        const weight = window[i]!;
        one[i] = sound[start + i]! * weight;
        other[i] = sound[start + hop + i]! * weight;
      }
      fourier.transform(one, other);
      const first = frame * bins;
      const second = first + bins;
      for (let k = 0; k < bins; k++) {
        const mirror = (size - k) % size;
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
    const { frames, real, imaginary, bins, hop } = this;
    const size = this.#size;
    const { fourier, back, one, other } = this.#tools;
    const sound = this.#sound.fill(0);
    for (let frame = 0; frame < frames; frame += 2) {
      const first = frame * bins;
      const second = first + bins;
      for (let k = 0; k < bins; k++) {
        const a = real[first + k]!;
        const b = imaginary[first + k]!;
        const c = real[second + k]!;
        const d = imaginary[second + k]!;
        const mirror = (size - k) % size;
        // Both parts exchanged turn the transform round.
        other[k] = a - d;
        one[k] = b + c;
        other[mirror] = a + d;
        one[mirror] = c - b;
      }
      fourier.transform(one, other);
      const start = frame * hop;
      for (let i = 0; i < size; i++) {
        const weight = back[i]!;
        sound[start + i] = sound[start + i]! + other[i]! * weight;
        sound[start + hop + i] = sound[start + hop + i]! + one[i]! * weight;
      }
    }
  }
}
