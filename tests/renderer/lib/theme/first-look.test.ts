/*
 * Runs the page's first script on stored settings and checks whether the root element ends up
 * dark.
 */
import { afterEach, expect, test } from 'vitest';
import { commands } from 'vitest/browser';
import { THEME_KEY } from '#page/lib/theme/theme.ts';

afterEach(() => localStorage.clear());

test.each([
  [null, null, true],
  ['{"mode":"light"}', null, false],
  ['{"mode":"dark"}', 'light', true],
  [null, 'light', false],
  ['{', null, true],
])('the empty page already has the chosen look: %s, formerly %s', async (stored, former, dark) => {
  if (stored) localStorage.setItem(THEME_KEY, stored);
  if (former) localStorage.setItem('ondrelle.theme', former);
  // Starts dark, so the rows that expect light show that the script takes the class away.
  document.documentElement.classList.add('dark');
  const script = document.createElement('script');
  script.text = await commands.readFile('src/renderer/public/first-look.js');
  // An inline script runs as soon as it is inserted, so the class can be read on the next line.
  document.head.append(script);
  expect(document.documentElement.classList.contains('dark')).toBe(dark);
});
