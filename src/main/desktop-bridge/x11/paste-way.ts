import type { PasteKeys } from './keyboard.ts';

/** They keep Ctrl+V for the program inside them, and paste with Shift. */
const TERMINALS = /term|konsole|console|kitty|alacritty|guake|yakuake|tilix|ptyxis|ghostty|foot|kgx/i;

/** They paste only what is selected somewhere. */
const OLD_TERMINALS = /^(?:u?xterm|u?rxvt|st)\b/i;

/**
 * How a window pastes, by its WM_CLASS. That holds two names: whoever starts a program can change the first, the second
 * is the program's own.
 */
export function pasteWay(names: string): { keys: PasteKeys; from: 'clipboard' | 'selection' } {
  if (names.split('\0').some((name) => OLD_TERMINALS.test(name))) return { keys: 'Shift+Insert', from: 'selection' };
  return { keys: TERMINALS.test(names) ? 'Ctrl+Shift+V' : 'Ctrl+V', from: 'clipboard' };
}
