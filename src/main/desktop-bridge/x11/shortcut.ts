import { atMost } from '#node/at-most.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { Display, XEvent } from '#x11/display.ts';
import { parseAccelerator, type Combination } from './accelerator.ts';

/** Caps Lock and Num Lock, which a person may have left on. */
const LOCKS = [0, 2, 16, 18];
const GRAB_ASYNC = 1;
const LOOK_MS = 15;

/** One combination of keys that belongs to dictation, whatever window has the keyboard. */
export class Shortcut {
  readonly #display: Display;
  readonly #onChange: (pressed: boolean) => void;
  #combination: Combination | undefined;
  #held: number | undefined;
  /** Has the held key looked at at once. */
  #look = () => {};
  /** The keys are moved by this program itself. */
  paused = false;

  constructor(display: Display, onChange: (pressed: boolean) => void) {
    this.#display = display;
    this.#onChange = onChange;
    display.onEvent((event) => this.#receive(event));
  }

  /** The key of a dictation, while it is down. */
  get heldKey(): number | undefined {
    return this.#held;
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
        throw new KnownFailure(`Another program uses ${accelerator}`, {
          kind: 'shortcut_taken',
          shortcut: accelerator!,
        });
      }
    }
    if (before && !(next?.keycode === before.keycode && next.modifiers === before.modifiers)) {
      await this.#release(before);
    }
    this.#combination = next;
    // Already down, it was pressed for something else, or for an earlier run of this program, which can't tell its end.
    if (next && this.#held === undefined) void this.#follow(next.keycode);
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
    if (name === 'KeyRelease' && keycode === this.#held) this.#look();
    if (name !== 'KeyPress' || this.paused || this.#held !== undefined) return;
    if (keycode !== this.#combination?.keycode) return;
    this.#onChange(true);
    void this.#follow(keycode);
  }

  /**
   * Looks until the key is up. Its events don't tell: a held key repeats itself, going up and down again each time. But
   * a look right after such an event finds out, and after the last one nobody has to wait.
   */
  async #follow(keycode: number): Promise<void> {
    this.#held = keycode;
    while (this.paused || (await this.#display.keysDown([keycode])).length > 0) {
      await atMost(LOOK_MS, new Promise<void>((resolve) => (this.#look = resolve)));
    }
    this.#held = undefined;
    this.#onChange(false);
  }
}
