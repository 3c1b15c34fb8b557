import { NewestText } from './newest-text.ts';

/** Passes on text in pieces that a page can keep up with, however fast it comes. */
export class TextBatch {
  readonly #send: (text: string) => void;
  readonly #everyMs: number;
  readonly #pending: NewestText;
  #timer: NodeJS.Timeout | undefined;

  /** Of more than `most` characters at once, the newest go on. */
  constructor(send: (text: string) => void, { everyMs, most }: { everyMs: number; most: number }) {
    this.#send = send;
    this.#everyMs = everyMs;
    this.#pending = new NewestText(most);
  }

  add(text: string): void {
    this.#pending.add(text);
    this.#timer ??= setTimeout(() => this.flush(), this.#everyMs);
  }

  flush(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const { text } = this.#pending;
    this.#pending.clear();
    if (text !== '') this.#send(text);
  }
}
