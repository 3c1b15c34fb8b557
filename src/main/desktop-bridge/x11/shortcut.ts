import type { Display, XEvent } from '#x11/display.ts';
import { parseAccelerator, type Combination } from './accelerator.ts';

/** Caps Lock and Num Lock, which a person may have left on. */
const LOCKS = [0, 2, 16, 18];
const GRAB_ASYNC = 1;
/** A held key repeats itself: each time it goes up and down again, all at once. */
const REPEAT_MS = 15;

/** One combination of keys that belongs to dictation, whatever window has the keyboard. */
export class Shortcut {
  readonly #display: Display;
  readonly #onChange: (pressed: boolean) => void;
  #combination: Combination | undefined;
  #held = false;
  #goingUp: NodeJS.Timeout | undefined;
  /** The keys are moved by this program itself. */
  paused = false;

  constructor(display: Display, onChange: (pressed: boolean) => void) {
    this.#display = display;
    this.#onChange = onChange;
    display.onEvent((event) => this.#receive(event));
  }

  /** The key that is held down for a dictation now. */
  get heldKey(): number | undefined {
    return this.#held ? this.#combination?.keycode : undefined;
  }

  async set(accelerator: string | null): Promise<void> {
    const next = accelerator === null ? undefined : parseAccelerator(accelerator);
    const before = this.#combination;
    if (next) {
      try {
        await this.#grab(next);
      } catch {
        await this.#release(next);
        if (before) await this.#grab(before);
        throw new Error(`Another program uses ${accelerator}`);
      }
    }
    if (before && !(next?.keycode === before.keycode && next.modifiers === before.modifiers)) {
      await this.#release(before);
    }
    this.#combination = next;
  }

  async #grab({ keycode, modifiers }: Combination): Promise<void> {
    const { root } = this.#display;
    const grab = (lock: number) =>
      this.#display.ask('GrabKey', root, 0, modifiers | lock, keycode, GRAB_ASYNC, GRAB_ASYNC);
    await Promise.all(LOCKS.map(grab));
  }

  async #release({ keycode, modifiers }: Combination): Promise<void> {
    const release = (lock: number) => this.#display.ask('UngrabKey', this.#display.root, keycode, modifiers | lock);
    await Promise.all(LOCKS.map(release));
  }

  #receive({ name, keycode }: XEvent): void {
    if (this.paused || keycode !== this.#combination?.keycode) return;
    if (name === 'KeyPress') {
      clearTimeout(this.#goingUp);
      if (this.#held) return;
      this.#held = true;
      this.#onChange(true);
    } else if (name === 'KeyRelease' && this.#held) {
      this.#goingUp = setTimeout(() => {
        this.#held = false;
        this.#onChange(false);
      }, REPEAT_MS);
    }
  }
}
