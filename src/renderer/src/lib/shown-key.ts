import { isMac } from '#page/lib/bridge.ts';

/** What stands on a key of this computer. "Mod" is Ctrl, and Command on a Mac. */
export function shownKey(key: string): string {
  if (key === 'Mod') return isMac() ? '⌘' : 'Ctrl';
  return key === 'Enter' ? '↵' : key;
}
