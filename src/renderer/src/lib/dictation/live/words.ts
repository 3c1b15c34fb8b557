import { joinDictationText, sherpaSummaryTail, trimBlanks } from '#shared/utils/capture-protocol.ts';

export interface ShownWords {
  text: string;
  /** So much of the text stands for good; what follows may still change. */
  settled: number;
}

/** What a dictation has understood so far. */
export class Words {
  /** What had settled before the connection broke: the next one begins with an empty text. */
  readonly #earlier: string[];
  #settled: string[] = [];
  /** The backend has given up on the sound of these. They stay as they showed. */
  readonly #missed: string[] = [];
  /** Of who is still speaking. Only other words take their place. */
  #partial: string;

  /** They follow those that show already. */
  constructor({ text, settled }: ShownWords) {
    this.#earlier = [text.slice(0, settled)];
    this.#partial = text.slice(settled);
  }

  get shown(): ShownWords {
    const done = [...this.#earlier, ...this.#settled];
    return { text: joinDictationText([...done, this.unsettled]), settled: joinDictationText(done).length };
  }

  get unsettled(): string {
    return joinDictationText([...this.#missed, this.#partial]);
  }

  get isPartial(): boolean {
    return this.#partial !== '';
  }

  /** None have settled since this connection began. */
  get isFresh(): boolean {
    return this.#settled.length === 0;
  }

  guess(partial: string): void {
    this.#partial = partial;
  }

  settle(utterance: string): void {
    this.#settled.push(trimBlanks(utterance));
    this.#partial = '';
  }

  miss(): void {
    this.#missed.push(this.#partial);
    this.#partial = '';
  }

  beginAnew(): void {
    this.#earlier.push(...this.#settled.splice(0));
  }

  /** Gives what the text at the end has beyond the words that have settled. */
  finish(summary: string): string {
    const tail = sherpaSummaryTail(summary, this.#settled);
    if (tail) this.#partial = '';
    if (summary.trim()) this.#settled = [summary];
    return tail;
  }
}
