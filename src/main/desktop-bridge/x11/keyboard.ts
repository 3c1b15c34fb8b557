import type { TestInput } from 'x11';
import type { Display } from '#x11/display.ts';

export interface Key {
  keycode: number;
  shift: boolean;
}

/**
 * How keys were pressed that write something else, or give a command, while others are down. "held": not at all, since
 * some were; "disturbed": somebody pressed one at that very moment, and nobody knows what came of it.
 */
export type Pressed = 'alone' | 'held' | 'disturbed';

/** What programs paste by. */
export type PasteKeys = 'Ctrl+V' | 'Ctrl+Shift+V' | 'Shift+Insert';

type Move = readonly [type: number, keycode: number];

const DOWN = 2;
const UP = 3;
const SHIFT_ROW = 0;
const CONTROL_ROW = 2;
const CAPS_LOCK = 2;
const CORE_KEYBOARD = 0x100;
const INSERT = 0xff63;
/** Where they are on most keyboards; for layouts without a Latin letter. */
const USUAL_V = 55;
const USUAL_INSERT = 118;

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

  async type(keys: readonly Key[], heldKey?: number): Promise<Pressed> {
    const [shiftKey = 0] = (await this.#modifiers())[SHIFT_ROW]!;
    const moves: Move[] = [];
    let shifted = false;
    for (const { keycode, shift } of keys) {
      if (shift !== shifted) moves.push([shift ? DOWN : UP, shiftKey]);
      shifted = shift;
      moves.push([DOWN, keycode], [UP, keycode]);
    }
    if (shifted) moves.push([UP, shiftKey]);
    return this.#pressAlone(moves, heldKey);
  }

  async pressPaste(keys: PasteKeys, heldKey?: number): Promise<Pressed> {
    const modifiers = await this.#modifiers();
    const rows = await this.#layout();
    const [sign, usual] = keys === 'Shift+Insert' ? [INSERT, USUAL_INSERT] : [signOf('v'), USUAL_V];
    const pressed = [rows.find(({ signs }) => signs.includes(sign))?.keycode ?? usual];
    if (keys.includes('Shift')) pressed.unshift(modifiers[SHIFT_ROW]![0]!);
    if (keys.includes('Ctrl')) pressed.unshift(modifiers[CONTROL_ROW]![0]!);
    const down = pressed.map((keycode): Move => [DOWN, keycode]);
    const up = pressed.toReversed().map((keycode): Move => [UP, keycode]);
    return this.#pressAlone([...down, ...up], heldKey);
  }

  /** The modifiers that are down, and this key if it is. */
  async held(key?: number): Promise<number[]> {
    return this.#display.keysDown(await this.#inTheWay(key));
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
    if ((await this.#display.keysDown([key])).length === 0) toGoUp = 1;
    return { wait };
  }

  async letGo(keycodes: readonly number[]): Promise<void> {
    for (const keycode of keycodes) this.#move(UP, keycode);
    await this.#display.ask('GetInputFocus');
  }

  /** A key that goes down between a look at the others and the last move would make commands of words. */
  async #pressAlone(moves: readonly Move[], heldKey?: number): Promise<Pressed> {
    const inTheWay = await this.#inTheWay(heldKey);
    const areDown = async () => (await this.#display.keysDown(inTheWay)).length > 0;
    return this.#display.alone(async () => {
      if (await areDown()) return 'held';
      for (const [type, keycode] of moves) this.#move(type, keycode);
      return (await areDown()) ? 'disturbed' : 'alone';
    });
  }

  async #inTheWay(key?: number): Promise<number[]> {
    const modifiers = new Set((await this.#modifiers()).flat());
    modifiers.delete(0);
    return [...(key === undefined ? modifiers : modifiers.add(key))];
  }

  #move(type: number, keycode: number): void {
    this.#input.FakeInput(type, keycode, 0, 0, 0, 0);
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
