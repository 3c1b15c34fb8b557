import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SUPPORTED_LOCALES } from '#page/i18n/locales.ts';
import * as asked from '#page/i18n/locales/en.ts';
import { catalogueFaults, MARKUP } from '#tests/support/catalogue-faults.ts';
import { flatten, type Texts } from '#tests/support/catalogue-texts.ts';
import { english } from '#tests/support/english.ts';

const page = join(import.meta.dirname, '../../../src/renderer/src');
const locales = join(page, 'i18n/locales');
const translations = readdirSync(locales).filter((file) => file.endsWith('.json'));

test('English is written cleanly', () => {
  expect(catalogueFaults('en', english, english)).toEqual([]);
  const markup = [...flatten(english)].filter(([, text]) => text.match(MARKUP)).map(([key]) => key);
  expect(markup.toSorted()).toEqual(['backendUnreachable.server', 'keyboard.footer']);
});

test('every translation is one that the pickers offer, and has no fault', () => {
  for (const file of translations) {
    const code = file.replace('.json', '');
    expect(SUPPORTED_LOCALES).toContain(code);
    expect(catalogueFaults(code, JSON.parse(readFileSync(join(locales, file), 'utf8')) as Texts, english)).toEqual([]);
  }
});

test('faults of a translation are found', () => {
  const original = {
    app: {
      hello: 'Hello {{name}}',
      wait: 'Set WAIT_S, or write [pause 0.5s]',
      files_one: '{{count}} file',
      files_other: '{{count}} files',
    },
  };
  const good = {
    app: { hello: '{{name}} مرحبا', wait: 'WAIT_S [pause 0.5s]', files_zero: 'لا شيء' } as Record<string, string>,
  };
  for (const form of ['one', 'few', 'many', 'other']) good.app[`files_${form}`] = '{{count}} ملف';
  good.app.files_two = 'ملفان';
  expect(catalogueFaults('ar', good, original)).toEqual([]);

  const bad = {
    app: {
      hello: '<b>Cześć</b> {{nazwa}}...',
      wait: ' WAIT_S [pauza 0,5 s]',
      files_many: 'plików',
      files_other: '',
      bye: 'Pa',
    },
  };
  expect(catalogueFaults('pl', bad, original)).toEqual([
    'app.hello has three full stops instead of …',
    'app.hello has the values "{{nazwa}}" instead of "{{name}}"',
    'app.hello has the stray markup </b> <b>',
    'app.wait begins or ends with a blank',
    'app.wait lacks [pause 0.5s]',
    'app.files_many has the values "" instead of "{{count}}"',
    'app.files lacks _one',
    'app.files lacks _few',
    'app.files_other is empty',
    'app.files_other has the values "" instead of "{{count}}"',
    'app.bye is unknown',
  ]);
});

test('a key that is put together at run time begins like some that exist', () => {
  const keys = [...flatten(asked).keys()];
  const unknown = readdirSync(page, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file))
    .flatMap((file) =>
      [...readFileSync(join(page, file), 'utf8').matchAll(/\btr?\(\s*`([^$`]*)\$\{/g)].map(([, start]) => ({
        file,
        start,
      })),
    )
    .filter(({ start }) => !keys.some((key) => key.startsWith(start ?? '')));
  expect(unknown).toEqual([]);
});
