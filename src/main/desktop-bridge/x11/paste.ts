import type { Reading } from './selection.ts';

/** A busy program still pastes when it gets to it, and would then take whatever lies on the clipboard. */
export const BUSY_MS = 8000;
/** A program may ask more than once while it pastes. */
const QUIET_MS = 300;

/** How a program takes a text that it was told to paste: that has to stay until the program is done with it. */
export class Paste {
  readonly begun: Promise<true>;
  readonly over: Promise<void>;
  readonly #readsOnce: boolean;
  #begin!: (begun: true) => void;
  #end!: () => void;
  #ending: NodeJS.Timeout | undefined;
  #asksForms = false;
  #reads = 0;

  constructor(readsOnce: boolean) {
    this.#readsOnce = readsOnce;
    this.begun = new Promise((resolve) => (this.#begin = resolve));
    this.over = new Promise((resolve) => (this.#end = resolve));
  }

  get reads(): number {
    return this.#reads;
  }

  onRead({ forms, time }: Reading): void {
    if (forms) this.#asksForms = true;
    else this.#reads++;
    if (this.#reads === 0) return;
    this.#begin(true);
    // Browsers look at the text when the keys are pressed, and read it again once the page pastes. They ask for the
    // forms first and name no time, which hardly anybody else does.
    const onlyLooked = this.#reads === 1 && this.#asksForms && time === 0 && !this.#readsOnce;
    if (onlyLooked && this.#ending) return;
    clearTimeout(this.#ending);
    this.#ending = setTimeout(this.#end, onlyLooked ? BUSY_MS : QUIET_MS);
  }
}
