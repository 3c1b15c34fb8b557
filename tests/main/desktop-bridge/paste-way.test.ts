/*
 * Checks which keys and which X selection pasteWay picks from a window's class names.
 */
import { expect, test } from 'vitest';
import { pasteWay } from '#main/desktop-bridge/x11/paste-way.ts';

// Stellarium begins like st but gets the ordinary way, so a mere prefix doesn't make a terminal.
test.each([
  ['xterm\0XTerm\0', 'Shift+Insert', 'selection'],
  ['x-terminal-emulator\0XTerm\0', 'Shift+Insert', 'selection'],
  ['work\0URxvt\0', 'Shift+Insert', 'selection'],
  ['st\0st-256color\0', 'Shift+Insert', 'selection'],
  ['gnome-terminal-server\0Gnome-terminal\0', 'Ctrl+Shift+V', 'clipboard'],
  ['stellarium\0Stellarium\0', 'Ctrl+V', 'clipboard'],
  ['', 'Ctrl+V', 'clipboard'],
])('%j pastes with %s from the %s', (names, keys, from) => {
  expect(pasteWay(names)).toEqual({ keys, from });
});
