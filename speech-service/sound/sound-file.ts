import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { findSamples, readSamples, type WavFile } from './wav.ts';

/** A WAV file that is read piece by piece, so that its length costs no memory. */
export class SoundFile {
  readonly #file: number;
  readonly #wav: WavFile;
  readonly #frame: number;

  private constructor(file: number, wav: WavFile) {
    this.#file = file;
    this.#wav = wav;
    this.#frame = (wav.bits / 8) * wav.channels;
  }

  /** Gives `undefined` for anything that is no readable WAV file. */
  static async open<T>(path: string, work: (sound: SoundFile) => T | Promise<T>): Promise<T | undefined> {
    const file = openSync(path, 'r');
    try {
      const wav = findSamples(fstatSync(file).size, (at, length) => readAt(file, at, length));
      return wav && (await work(new SoundFile(file, wav)));
    } finally {
      closeSync(file);
    }
  }

  get sampleRate() {
    return this.#wav.sampleRate;
  }

  get notes() {
    return this.#wav.notes;
  }

  get seconds() {
    return Math.floor(this.#wav.length / this.#frame) / this.sampleRate;
  }

  /** The samples from one second to another, mixed to one channel. */
  read(from = 0, to = this.seconds): Float32Array<ArrayBuffer> {
    const place = (second: number) => Math.round(second * this.sampleRate) * this.#frame;
    const start = Math.min(this.#wav.length, Math.max(0, place(from)));
    const end = Math.min(this.#wav.length, place(to));
    return readSamples(readAt(this.#file, this.#wav.start + start, Math.max(0, end - start)), this.#wav);
  }

  /** The samples from one second to another, a piece at a time. */
  *pieces(seconds: number, from = 0, to = this.seconds) {
    for (let at = from; at < to; at += seconds) yield { at, samples: this.read(at, Math.min(to, at + seconds)) };
  }
}

function readAt(file: number, at: number, length: number) {
  const piece = Buffer.alloc(length);
  return piece.subarray(0, readSync(file, piece, 0, length, at));
}
