import type { PlainKey } from '#page/i18n/index.ts';
import { isMac } from './bridge.ts';
import { keyName } from './key-name.ts';

export interface Shortcut {
  /** "Mod" is Ctrl, and Command on a Mac. */
  keys: readonly string[];
  label: PlainKey;
}

/** Keys that are pressed in one place and shown in others. */
export const shortcuts = {
  search: { keys: ['Mod', 'K'], label: 'preferences.search' },
  settings: { keys: ['Mod', ','], label: 'nav.settings' },
  cheatsheet: { keys: ['?'], label: 'keyboard.nav_cheatsheet' },
  synthesize: { keys: ['Mod', 'Enter'], label: 'clone.synthesize' },
} as const satisfies Record<string, Shortcut>;

/** What stands on a key of this computer. */
export function shownKey(key: string): string {
  if (key === 'Mod') return isMac() ? '⌘' : keyName('Ctrl');
  return key === 'Enter' ? '↵' : keyName(key);
}

export const shownKeys = ({ keys }: Shortcut): string => keys.map(shownKey).join(' ');

export const isPressed = ({ keys }: Pick<Shortcut, 'keys'>, event: KeyboardEvent): boolean =>
  event.key.toLowerCase() === keys.at(-1)?.toLowerCase() && (event.ctrlKey || event.metaKey) === keys.includes('Mod');
