/*
 * Stores German before the page's modules load and checks that, once readyToDraw settles, tr
 * already answers in German without any call to setAppLanguage.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { setAppLanguage, tr } from '#page/i18n/index.ts';
import { readyToDraw } from '#page/i18n/runtime.ts';

// As for somebody who has chosen it before.
vi.hoisted(() => localStorage.setItem('ondrelle.locale', 'de'));
afterEach(() => setAppLanguage('en'));

test('the first drawing has the texts of the language', async () => {
  await readyToDraw;
  expect(tr('common.cancel')).toBe('Abbrechen');
});
