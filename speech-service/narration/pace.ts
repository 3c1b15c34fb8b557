import type { JobEvent } from '../state/jobs.ts';

/** How much of the work is the writing of the file. */
const BINDING = 0.1;

/** How far a book is, and how long the rest will take. */
export class Pace {
  readonly #whole: number;
  readonly #started = performance.now();
  #spoken = 0;
  #skipped = 0;
  #seconds = 0;
  #chunk = 0;
  #bindingSince: number | undefined;

  /** `whole` is the number of characters. */
  constructor(whole: number) {
    this.#whole = Math.max(1, whole);
  }

  speak(characters: number, seconds: number) {
    this.#spoken += characters;
    this.#seconds += seconds;
    this.#chunk = seconds;
  }

  /** Nothing needs to be spoken for these. */
  skip = (characters: number) => void (this.#skipped += characters);

  event(): JobEvent {
    const elapsed = (performance.now() - this.#started) / 1000;
    const done = Math.min(1, (this.#spoken + this.#skipped) / this.#whole);
    const left = Math.max(0, this.#whole - this.#skipped - this.#spoken);
    const speaking = (elapsed / Math.max(1, this.#spoken)) * left;
    const binding = (elapsed / Math.max(1, this.#spoken)) * this.#whole * (BINDING / (1 - BINDING));
    return {
      type: 'progress',
      fraction: done * (1 - BINDING),
      eta_s: Math.round(speaking + binding),
      ...(this.#seconds > 0 && { rtf: this.#seconds / elapsed, chunk_s: this.#chunk }),
    };
  }

  /** How far the writing of the file is, from 0 to 1. */
  binding(share: number): JobEvent {
    const now = performance.now();
    this.#bindingSince ??= now;
    const elapsed = (now - this.#bindingSince) / 1000;
    return {
      type: 'progress',
      fraction: 1 - BINDING + share * BINDING,
      ...(share > 0 && { eta_s: Math.round((elapsed / share) * (1 - share)) }),
    };
  }
}
