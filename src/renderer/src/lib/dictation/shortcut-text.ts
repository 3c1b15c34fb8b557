import { platformFamily } from '../bridge.ts';
import { keyName } from '../key-name.ts';

type Platform = ReturnType<typeof platformFamily>;

/** What stands on the modifier keys, by the names that a shortcut gives them. */
const KEYS: readonly [names: RegExp, mac: string, others: string][] = [
  [/^(?:cmdorctrl|commandorcontrol)$/i, '⌘', 'Ctrl'],
  [/^(?:cmd|command|meta|super)$/i, '⌘', 'Super'],
  [/^(?:ctrl|control)$/i, '⌃', 'Ctrl'],
  [/^(?:alt|option)$/i, '⌥', 'Alt'],
  [/^shift$/i, '⇧', 'Shift'],
];

/** The keys of a shortcut, as they are labelled on this computer. */
export const shortcutKeys = (accelerator: string, platform: Platform = platformFamily()): string[] =>
  accelerator
    .split('+')
    .map((part) => part.trim())
    .filter(Boolean)
    .map((part) => {
      const [, mac, others] = KEYS.find(([names]) => names.test(part)) ?? [];
      return keyName((platform === 'mac' ? mac : others) ?? part);
    });

/** "Ctrl+Shift+Space", on a Mac "⌘⇧Space". */
export const formatShortcut = (accelerator: string, platform: Platform = platformFamily()): string =>
  shortcutKeys(accelerator, platform).join(platform === 'mac' ? '' : '+');
