import type { BookProgress } from '#shared/wire/narration.ts';

/** How much of the work is the writing of the file. */
const BINDING = 0.1;
/** Less tells nothing of the speed: voices have to warm up, and several stretches come at a time. */
const TELLING = { seconds: 6, characters: 2000, share: 0.2 };

/** How far a book is, and how long the rest will take. */
export class Pace {
  readonly #whole: number;
  #spoken = 0;
  #skipped = 0;
  /** Since the first stretch was there. */
  #since: number | undefined;
  #measured = { characters: 0, seconds: 0 };
  #chunk = 0;
  #bindingSince: number | undefined;

  /** `whole` is the number of characters. */
  constructor(whole: number) {
    this.#whole = Math.max(1, whole);
  }

  speak(characters: number, seconds: number) {
    this.#spoken += characters;
    this.#chunk = seconds;
    if (this.#since === undefined) this.#since = performance.now();
    else {
      this.#measured.characters += characters;
      this.#measured.seconds += seconds;
    }
  }

  /** Nothing needs to be spoken for these. */
  skip = (characters: number) => void (this.#skipped += characters);

  event(): BookProgress {
    const done = Math.min(1, (this.#spoken + this.#skipped) / this.#whole);
    return {
      type: 'progress',
      fraction: done * (1 - BINDING),
      ...(this.#chunk > 0 && { chunk_s: this.#chunk }),
      ...this.#speed(),
    };
  }

  #speed() {
    const { characters, seconds } = this.#measured;
    const elapsed = (performance.now() - (this.#since ?? 0)) / 1000;
    const enough = characters >= TELLING.characters || characters >= this.#whole * TELLING.share;
    if (!enough || elapsed < TELLING.seconds) return {};
    const left = Math.max(0, this.#whole - this.#skipped - this.#spoken);
    const binding = this.#whole * (BINDING / (1 - BINDING));
    return { eta_s: Math.round((elapsed / characters) * (left + binding)), rtf: seconds / elapsed };
  }

  /** How far the writing of the file is, from 0 to 1. */
  binding(share: number): BookProgress {
    const now = performance.now();
    this.#bindingSince ??= now;
    const elapsed = (now - this.#bindingSince) / 1000;
    return {
      type: 'progress',
      fraction: 1 - BINDING + share * BINDING,
      eta_s: share > 0 ? Math.round((elapsed / share) * (1 - share)) : undefined,
    };
  }
}
