import type { DictationMessage } from '#shared/wire/talks.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';

/** Writing a long history may take at most one part in so many of the time. */
const HISTORY_SHARE = 20;

/** What the backend has understood of an utterance, or of what was left at the end. */
export type DictationResult = TranscriptionResult & Pick<DictationMessage, 'final_kind'>;

/**
 * "unsettled" are words that showed, and that no others have taken the place of. Another try may bring them again, whole.
 * Gives the history's entry that they stand in, where there is one.
 */
export type OnResult = (result: DictationResult, state?: 'unsettled') => number | undefined | void;

/** Hands over what settles, and a draft of what hasn't yet. */
export class Handover {
  /** The history's entry with the draft. */
  draft: number | undefined;
  hasSettled = false;
  /** There was no room for something. */
  isFull = false;
  readonly #onResult: OnResult;
  /** The words of the draft as they stand there now. */
  #drafted = '';
  /** While somebody speaks, others wait until then. */
  #nextDraftAt = 0;

  constructor(onResult: OnResult) {
    this.#onResult = onResult;
  }

  settle(result: DictationResult): void {
    this.hasSettled = true;
    try {
      this.#onResult(result);
      // It has taken the draft's place.
      this.#drafted = '';
    } catch {
      this.isFull = true;
    }
  }

  /** For words that may have to stay as they are. */
  leave(words: string): void {
    try {
      this.#write(words);
    } catch {
      this.isFull = true;
    }
  }

  /** For words that go on changing. */
  follow(words: string): void {
    const now = performance.now();
    if (words === this.#drafted || now < this.#nextDraftAt) return;
    try {
      this.#write(words);
    } catch {
      // Tried again soon. What is missing at the end is told then.
    }
    this.#nextDraftAt = now + HISTORY_SHARE * (performance.now() - now);
  }

  #write(words: string): void {
    if (words) this.draft = this.#onResult({ text: words }, 'unsettled') ?? undefined;
    this.#drafted = words;
  }
}
