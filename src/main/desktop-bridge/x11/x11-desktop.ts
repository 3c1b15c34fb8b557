import { KnownFailure } from '#shared/utils/known-failure.ts';
import { setTimeout as sleep } from 'node:timers/promises';
import { Display } from '#x11/display.ts';
import type { Delivery, Desktop, OnShortcut } from '../desktop.ts';
import { Clipboard } from './clipboard.ts';
import { Keyboard } from './keyboard.ts';
import { pasteWay } from './paste-way.ts';
import { Shortcut } from './shortcut.ts';
import { Touches } from './touches.ts';

/** Longer texts are there sooner by the clipboard. */
const MOST_KEYS = 400;
const FOCUS_MS = 1000;
const LOOK_MS = 5;
/** Fingers leave the other keys soon after the first. */
const FINGERS_MS = 1000;
/** Holding the key while speaking shows the words on letting go, unless that takes very long. */
const HOLDING_MS = 15_000;

type Written = Omit<Delivery, 'window'>;

/** Linux with an X server. A target is the window that had the keyboard. */
export class X11Desktop implements Desktop<number> {
  readonly #display: Display;
  readonly #keyboard: Keyboard;
  readonly #clipboard: Clipboard;
  readonly #selected: Clipboard;
  readonly #shortcut: Shortcut;
  readonly #touches: Touches;
  /** Of each window that a dictation began in: it may be closed by the time that the words come. */
  readonly #names = new Map<number, string>();
  #primed = 0;
  /** The person has let go of a key that had to be lifted for the words. */
  #released = { wait: Promise.resolve() };

  private constructor(
    display: Display,
    keyboard: Keyboard,
    clipboard: Clipboard,
    selected: Clipboard,
    shortcut: Shortcut,
    touches: Touches,
  ) {
    this.#display = display;
    this.#keyboard = keyboard;
    this.#clipboard = clipboard;
    this.#selected = selected;
    this.#shortcut = shortcut;
    this.#touches = touches;
  }

  static async open(onShortcut: OnShortcut): Promise<X11Desktop> {
    const name = process.env['DISPLAY'];
    if (!name) throw new KnownFailure('This desktop has no X server', { kind: 'no_x_server' });
    const display = await Display.connect(name);
    // Without it no key arrives and none can be pressed: the application starts this program anew.
    void display.closed.then(() => process.exit(1));
    const touches = await Touches.open(display);
    const [keyboard, clipboard, selected] = await Promise.all([
      Keyboard.open(display),
      Clipboard.open(display, 'CLIPBOARD', touches),
      Clipboard.open(display, 'PRIMARY', touches),
    ]);
    const shortcut = new Shortcut(display, onShortcut);
    return new X11Desktop(display, keyboard, clipboard, selected, shortcut, touches);
  }

  setShortcut(accelerator: string | null): Promise<void> {
    return this.#shortcut.set(accelerator);
  }

  async target(): Promise<number> {
    const window = (await this.#display.activeWindow()) || this.#primed;
    if (window) this.#names.set(window, await this.#namesOf(window).catch(() => ''));
    return window;
  }

  async primeTray(): Promise<void> {
    this.#primed = (await this.#display.activeWindow()) || this.#primed;
  }

  async insert(target: number, text: string): Promise<Delivery> {
    const names = this.#names.get(target) ?? '';
    const written = await this.#insertWhenFree(target, names, text);
    return { window: names.split('\0').filter(Boolean).join(' '), ...written };
  }

  async #insertWhenFree(target: number, names: string, text: string): Promise<Written> {
    if (!target) return { way: 'none yet', reason: 'no window had the keyboard when it began' };
    const deadline = Date.now() + HOLDING_MS;
    do {
      const written = await this.#withFreeKeys(deadline, () => this.#insertNow(target, names, text));
      if (written === 'held') continue;
      await this.#touches.forget();
      return written;
    } while (Date.now() < deadline);
    return { way: 'none yet', reason: 'keys stayed down' };
  }

  isUntouched(): boolean {
    return !this.#touches.any;
  }

  copy(text: string): Promise<void> {
    return this.#clipboard.copy(text);
  }

  async close(): Promise<void> {
    await this.#clipboard.putBack();
    await this.#clipboard.handOver();
    this.#display.close();
  }

  /** "held": keys have gone down again, and nothing was written. */
  async #insertNow(target: number, names: string, text: string): Promise<Written | 'held'> {
    // Only now: the person may have gone elsewhere while the key was held.
    const before = await this.#display.activeWindow();
    if (before !== target && !(await this.#giveKeyboardTo(target)))
      return { way: 'none yet', reason: 'it did not take the keyboard' };
    try {
      return await this.#write(target, names, text);
    } finally {
      if (before && before !== target && !(await this.#isPalette(before))) await this.#display.activate(before);
    }
  }

  async #write(target: number, names: string, text: string): Promise<Written | 'held'> {
    const { heldKey } = this.#shortcut;
    const keys = text.length <= MOST_KEYS ? await this.#keyboard.keysFor(text) : undefined;
    if (!keys) {
      const way = pasteWay(names);
      const clipboard = way.from === 'selection' ? this.#selected : this.#clipboard;
      const outcome = await clipboard.paste(text, target, () => this.#keyboard.pressPaste(way.keys, heldKey));
      if (outcome === 'held') return outcome;
      return { way: way.keys, ...(outcome === 'copied' && { reason: 'it pasted nothing' }) };
    }
    const pressed = await this.#keyboard.type(keys, heldKey);
    if (pressed === 'held') return 'held';
    if (pressed === 'disturbed') return { way: 'typed', reason: 'somebody pressed a key meanwhile' };
    // The window manager may not have noticed yet that a program has closed its window.
    if (!(await this.#display.exists(target))) return { way: 'typed', reason: 'its window was gone' };
    return { way: 'typed' };
  }

  async #namesOf(window: number): Promise<string> {
    return (await this.#display.property(window, 'WM_CLASS'))?.data.toString('latin1') ?? '';
  }

  /** With Ctrl still down from the shortcut, words would be commands. */
  async #withFreeKeys<Result>(deadline: number, work: () => Promise<Result>): Promise<Result> {
    const held = await this.#heldOnAndOn(deadline);
    if (held.length === 0) return work();
    const { heldKey } = this.#shortcut;
    this.#shortcut.paused = true;
    try {
      // Whoever goes on holding the key is still speaking.
      if (heldKey !== undefined && held.includes(heldKey)) this.#released = await this.#keyboard.follow(heldKey);
      await this.#keyboard.letGo(held);
      return await work();
    } finally {
      // Keys are never pressed again for the person: let go meanwhile, they would stay down for good.
      void this.#released.wait.then(() => (this.#shortcut.paused = false));
    }
  }

  /** Waits until all keys are up that could be in the way. Gives those that nobody lets go of. */
  async #heldOnAndOn(deadline: number): Promise<number[]> {
    for (let patience = Date.now() + FINGERS_MS; ; await sleep(LOOK_MS)) {
      const { heldKey } = this.#shortcut;
      const held = await this.#keyboard.held(heldKey);
      const now = Date.now();
      if (held.length === 0 || now >= deadline || (heldKey === undefined && now >= patience)) return held;
      if (heldKey !== undefined) patience = now + FINGERS_MS;
    }
  }

  async #giveKeyboardTo(window: number): Promise<boolean> {
    await this.#display.activate(window);
    for (const deadline = Date.now() + FOCUS_MS; Date.now() < deadline; await sleep(LOOK_MS)) {
      if ((await this.#display.activeWindow()) === window) return true;
    }
    return false;
  }

  /** A small window beside the others, such as the recorder: it needs no keyboard back. */
  async #isPalette(window: number): Promise<boolean> {
    const [types, palette] = await Promise.all([
      this.#display.numbers(window, '_NET_WM_WINDOW_TYPE'),
      this.#display.atom('_NET_WM_WINDOW_TYPE_UTILITY'),
    ]);
    return types.includes(palette);
  }
}
