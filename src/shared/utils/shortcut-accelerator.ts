/** Of a browser's keyboard event. */
interface KeyPress {
  code: string;
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

export const DEFAULT_SHORTCUT = 'CmdOrCtrl+Shift+Space';

const MODIFIER = /^(?:Meta|Control|Alt|Shift|OS)(?:Left|Right)?$/;

export const isPureModifierEvent = ({ key }: { key: string }): boolean => /^(?:Meta|Control|Alt|Shift|OS)/.test(key);

/** A combination as the dictation key is named, by the places of its keys; none without a modifier. */
export function keyEventToAccelerator(event: KeyPress, platform: string): string | null {
  const { code, metaKey, ctrlKey, altKey, shiftKey } = event;
  if (!code || MODIFIER.test(code)) return null;
  const isMac = /Mac|iPad|iPhone|iPod/.test(platform);
  const modifiers = [metaKey && (isMac ? 'Cmd' : 'Super'), ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift'];
  const held = modifiers.filter((name) => name !== false);
  return held.length > 0 ? [...held, code.replace(/^(?:Key|Digit)/, '')].join('+') : null;
}
