import { createHash } from 'node:crypto';
import type { PartialFile } from './partial-file.ts';

/** Enough that a busy machine doesn't wait for the disk most of the time, and few enough to hash within a moment. */
const READ_BYTES = 4 * 1024 * 1024;

/** The SHA-256 of a file that is still arriving: it follows what is there, so that little is left to read in the end. */
export class ArrivingHash {
  readonly #file: PartialFile;
  readonly #signal: AbortSignal;
  readonly #hash = createHash('sha256');
  readonly #buffer = Buffer.allocUnsafeSlow(READ_BYTES);
  #work = Promise.resolve();
  #at = 0;

  constructor(file: PartialFile, signal: AbortSignal) {
    this.#file = file;
    this.#signal = signal;
    this.follow();
  }

  follow(): void {
    this.#work = this.#work.then(() => this.#read());
    // It comes up in the end, if the download gets there.
    this.#work.catch(() => {});
  }

  async digest(): Promise<string> {
    this.follow();
    await this.#work;
    return this.#hash.digest('hex');
  }

  async #read(): Promise<void> {
    for (let there = this.#file.arrivedFrom(this.#at); there > this.#at; there = this.#file.arrivedFrom(this.#at)) {
      this.#signal.throwIfAborted();
      const bytes = await this.#file.read(this.#buffer.subarray(0, there - this.#at), this.#at);
      this.#hash.update(bytes);
      this.#at += bytes.length;
    }
  }
}
