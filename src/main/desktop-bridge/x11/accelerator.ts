/*
 * Turns the text of a shortcut into a keycode and a modifier mask for the X server, or throws a
 * KnownFailure. The last name is looked up among the keys and those before it among the modifiers,
 * whose order makes no difference.
 */
import { KnownFailure } from '#shared/utils/known-failure.ts';

/** Modifiers as the X server counts them. */
const MODIFIERS: Record<string, number> = {
  Shift: 1,
  Ctrl: 4,
  Control: 4,
  CmdOrCtrl: 4,
  CommandOrControl: 4,
  Alt: 8,
  Option: 8,
  Super: 64,
  Meta: 64,
  Cmd: 64,
  Command: 64,
};

/** Keys by their place on the keyboard, as browsers name it, from the first code of each row on. */
const ROWS: [first: number, keys: string][] = [
  [9, 'Escape 1 2 3 4 5 6 7 8 9 0 Minus Equal Backspace Tab Q W E R T Y U I O P BracketLeft BracketRight Enter'],
  [38, 'A S D F G H J K L Semicolon Quote Backquote'],
  [51, 'Backslash Z X C V B N M Comma Period Slash'],
  [63, 'NumpadMultiply'],
  [65, 'Space CapsLock F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 NumLock ScrollLock Numpad7 Numpad8 Numpad9 NumpadSubtract'],
  [83, 'Numpad4 Numpad5 Numpad6 NumpadAdd Numpad1 Numpad2 Numpad3 Numpad0 NumpadDecimal'],
  [94, 'IntlBackslash F11 F12 IntlRo'],
  [104, 'NumpadEnter'],
  [106, 'NumpadDivide PrintScreen'],
  [110, 'Home ArrowUp PageUp ArrowLeft ArrowRight End ArrowDown PageDown Insert Delete'],
  [125, 'NumpadEqual'],
  [127, 'Pause'],
  [132, 'IntlYen'],
  [135, 'ContextMenu'],
  [191, 'F13 F14 F15 F16 F17 F18 F19 F20 F21 F22 F23 F24'],
];
/**
 * A key's code is the first of its row plus its place there: in the row from 38, A is 38, S 39 and
 * D 40. Adding or dropping a name shifts all that follow in the row.
 */
const KEYS = new Map(ROWS.flatMap(([first, keys]) => keys.split(' ').map((key, at) => [key, first + at] as const)));

export interface Combination {
  keycode: number;
  modifiers: number;
}

/** Reads texts such as "CmdOrCtrl+Shift+Space". */
export function parseAccelerator(accelerator: string): Combination {
  const names = accelerator.split('+');
  const keycode = KEYS.get(names.pop() ?? '');
  const masks = names.map((name) => MODIFIERS[name]);
  // "Space" alone leaves `masks` empty and is refused, like any unknown name.
  if (keycode === undefined || masks.length === 0 || masks.includes(undefined)) {
    throw new KnownFailure(`${accelerator} is no shortcut that this keyboard can have`, {
      kind: 'shortcut_impossible',
      shortcut: accelerator,
    });
  }
  // "CmdOrCtrl+Shift+Space" gives keycode 65 and 4 | 1 = 5. With a sum, "Ctrl+Control" would
  // become 8, which is Alt.
  return { keycode, modifiers: masks.reduce<number>((all, mask) => all | mask!, 0) };
}
