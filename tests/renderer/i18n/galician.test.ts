/*
 * Starts the page with Galician stored and checks dates, relative times, lists of languages,
 * region names and numbers in it, then English and German as a control.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { setAppLanguage } from '#page/i18n/index.ts';
import { readyToDraw } from '#page/i18n/runtime.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { nameLanguages } from '#page/lib/languages/name-languages.ts';
import { regionName } from '#page/lib/languages/region-name.ts';

// As for somebody who has chosen it before.
vi.hoisted(() => localStorage.setItem('ondrelle.locale', 'gl'));
afterEach(() => setAppLanguage('en'));

test('Galician has its own dates and names from the first drawing on, though the browser knows none', async () => {
  await readyToDraw;
  // Months count from 0, so 4 is May. The parts are local time, which keeps the expected 12:00
  // true in any time zone.
  const noon = new Date(2027, 4, 1, 12);
  // The same noon is passed as the present moment, so the real clock has no influence.
  const ago = (hours: number) => formatRelative(noon.getTime() - hours * 3_600_000, 'gl', noon.getTime());
  expect(momentFormat('gl').format(noon)).toBe('1 de maio de 2027, 12:00');
  expect([ago(0), ago(11), ago(24), ago(72), ago(24 * 7), ago(24 * 31)]).toEqual([
    'agora',
    'hai 11 horas',
    'onte',
    'hai 3 días',
    'a semana pasada',
    'o mes pasado',
  ]);
  expect(nameLanguages(['Spanish', 'Japanese', 'Portuguese (Brazil)'], 'gl')).toBe(
    'español, xaponés e portugués do Brasil',
  );
  expect([regionName('DE', 'gl'), regionName('GB', 'gl')]).toEqual(['Alemaña', 'Reino Unido']);
  // This calls the browser's own Intl directly, so Galician has to work there too and not just in
  // the page's helpers.
  expect(new Intl.NumberFormat('gl').format(12_345.6)).toBe('12.345,6');

  // The others stay as they were.
  expect(nameLanguages(['Spanish', 'Japanese'], 'en')).toBe('Spanish and Japanese');
  expect(formatRelative(noon.getTime() - 3_600_000, 'de', noon.getTime())).toBe('vor 1 Stunde');
});
