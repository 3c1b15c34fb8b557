import { setTimeout as sleep } from 'node:timers/promises';
import type { TestInput } from 'x11';
import type { Display } from '#x11/display.ts';

export interface Key {
  keycode: number;
  shift: boolean;
}

const DOWN = 2;
const UP = 3;
const LOOK_MS = 10;
const SHIFT_ROW = 0;
const CONTROL_ROW = 2;
const CAPS_LOCK = 2;
const CORE_KEYBOARD = 0x100;
/** Where V is on most keyboards; for layouts without a Latin letter. */
const USUAL_V = 55;

/** The person's keyboard: what its keys write, which of them are down, and a way to press them. */
export class Keyboard {
  readonly #display: Display;
  readonly #input: TestInput;

  private constructor(display: Display, input: TestInput) {
    this.#display = display;
    this.#input = input;
  }

  static async open(display: Display): Promise<Keyboard> {
    const keyboard = await display.extension('xkb');
    await new Promise((resolve) => keyboard.UseExtension(1, 0, resolve));
    return new Keyboard(display, await display.extension('xtest'));
  }

  /** The keys that write this text now; undefined when one of its characters has none. */
  async keysFor(text: string): Promise<Key[] | undefined> {
    const [rows, state] = await Promise.all([this.#layout(), this.#state()]);
    // With Caps Lock on, letters come out in the other case.
    if (state.lockedMods & CAPS_LOCK || state.group > 1) return undefined;
    const keys = new Map<number, Key>();
    for (const shift of [true, false]) {
      for (const { keycode, signs } of rows.toReversed()) {
        keys.set(signs[state.group * 2 + Number(shift)] ?? 0, { keycode, shift });
      }
    }
    const found = Array.from(text, (character) => keys.get(signOf(character)));
    return found.every((key) => key !== undefined) ? found : undefined;
  }

  async type(keys: readonly Key[]): Promise<void> {
    const [shiftKey = 0] = (await this.#modifiers())[SHIFT_ROW]!;
    let shifted = false;
    for (const { keycode, shift } of keys) {
      if (shift !== shifted) this.#move(shift ? DOWN : UP, shiftKey);
      shifted = shift;
      this.#move(DOWN, keycode);
      this.#move(UP, keycode);
    }
    if (shifted) this.#move(UP, shiftKey);
    await this.#done();
  }

  async pressPaste({ withShift }: { withShift: boolean }): Promise<void> {
    const modifiers = await this.#modifiers();
    const rows = await this.#layout();
    const held = [modifiers[CONTROL_ROW]![0]!, ...(withShift ? [modifiers[SHIFT_ROW]![0]!] : [])];
    const key = rows.find(({ signs }) => signs.includes(signOf('v')))?.keycode ?? USUAL_V;
    for (const keycode of held) this.#move(DOWN, keycode);
    this.#move(DOWN, key);
    this.#move(UP, key);
    for (const keycode of held.toReversed()) this.#move(UP, keycode);
    await this.#done();
  }

  /** Waits until neither a modifier nor this key is down. Gives those that still are after that time. */
  async heldAfter(patienceMs: number, key?: number): Promise<number[]> {
    const watched = [...(await this.#modifiers()).flat(), ...(key === undefined ? [] : [key])].filter(Boolean);
    for (const deadline = Date.now() + patienceMs; ; await sleep(LOOK_MS)) {
      const held = await this.#display.keysDown(watched);
      if (held.length === 0 || Date.now() >= deadline) return [...new Set(held)];
    }
  }

  /**
   * Of a key that is down and about to be lifted by `letGo`: waits until the person has let go of it, too. Windows and
   * grabs don't hear of that any more, only the devices tell.
   */
  async follow(key: number): Promise<{ wait: Promise<void> }> {
    const devices = await this.#display.extension('xinput');
    const select = (mask: string[]) =>
      devices.XISelectEvents(this.#display.root, { deviceId: devices.AllDevices, mask });
    // Once by this program and once by the person. What is typed meanwhile goes down as often as up.
    let toGoUp = 2;
    const wait = new Promise<void>((resolve) => {
      const off = this.#display.onEvent(({ name, detail, deviceId, sourceId }) => {
        // The keyboard that all devices form together tells of it again, but not while a key is grabbed.
        if (detail !== key || deviceId !== sourceId) return;
        if (name === 'XIRawKeyPress') toGoUp++;
        if (name !== 'XIRawKeyRelease' || --toGoUp > 0) return;
        off();
        select([]);
        resolve();
      });
    });
    select(['RawKeyPress', 'RawKeyRelease']);
    if (!(await this.heldAfter(0, key)).includes(key)) toGoUp = 1;
    return { wait };
  }

  async letGo(keycodes: readonly number[]): Promise<void> {
    for (const keycode of keycodes) this.#move(UP, keycode);
    await this.#done();
  }

  #move(type: number, keycode: number): void {
    this.#input.FakeInput(type, keycode, 0, 0, 0, 0);
  }

  /** Everything that was pressed has reached the window by then. */
  async #done(): Promise<void> {
    await this.#display.ask('GetInputFocus');
  }

  #modifiers(): Promise<number[][]> {
    return this.#display.ask<number[][]>('GetModifierMapping');
  }

  async #layout(): Promise<{ keycode: number; signs: number[] }[]> {
    const { least, most } = this.#display.keycodes;
    const rows = await this.#display.ask<number[][]>('GetKeyboardMapping', least, most - least + 1);
    return rows.map((signs, at) => ({ keycode: least + at, signs }));
  }

  async #state(): Promise<{ lockedMods: number; group: number }> {
    const keyboard = await this.#display.extension('xkb');
    return new Promise((resolve, reject) => {
      keyboard.GetState(CORE_KEYBOARD, (error, state) => (error ? reject(error) : resolve(state)));
    });
  }
}

/** As keyboards name what a key writes. Line ends and tabs have none: in a text they are no keys to press. */
function signOf(character: string): number {
  const code = character.codePointAt(0)!;
  return (code >= 0x20 && code < 0x7f) || (code >= 0xa0 && code < 0x100) ? code : 0x1000000 + code;
}
