/*
 * Checks the language tables and the functions over them, from stored name to menu row. A name is
 * brought to its canonical form or split into regional variants; languageOptions gives it labels,
 * rankOptions filters and sorts these for a query, and layoutMenu turns the sorted list into rows.
 * Support is judged apart from that, from an engine's list of names or from the query cache.
 */
import { QueryClient } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import {
  LANG_CODES,
  TRANSLATION_TARGET_LABELS,
  translationTargetCode,
  translationTargetLabel,
} from '#page/lib/languages/language-codes.ts';
import { layoutMenu, MORE_ROW } from '#page/lib/languages/language-menu-layout.ts';
import { languageCode, languageOptions, rankOptions } from '#page/lib/languages/language-options.ts';
import { cachedTtsLanguagesSupported, languageSupported } from '#page/lib/languages/language-support.ts';
import {
  canonicalLanguage,
  dialectOutcome,
  hasVariantChoices,
  languageDialect,
  languageTagName,
  variantChoice,
  withVariantChoices,
} from '#page/lib/languages/language-variants.ts';
import { LANGUAGES } from '#page/lib/languages/spoken-languages.ts';

const labels = { recent: 'Recent', available: 'Available', unavailable: 'Unsupported' };
const values = (options: { value: string }[]) => options.map(({ value }) => value);
/**
 * Support is laid over the options here by exact value, so 'unsupported' must use the same
 * spelling as 'names'.
 */
const options = (names: readonly string[], unsupported: string[] = []) =>
  languageOptions(names, 'en', 'Automatic').map((one) => ({ ...one, disabled: unsupported.includes(one.value) }));

test('the translation targets hold the recognised languages and two more, each in its place', () => {
  expect([LANG_CODES.length, TRANSLATION_TARGET_LABELS.length]).toEqual([92, 94]);
  const after = (label: string) => TRANSLATION_TARGET_LABELS[TRANSLATION_TARGET_LABELS.indexOf(label) + 1];
  expect([after('Javanese'), after('Urdu')]).toEqual(['Kabyle', 'Uyghur']);
  expect([translationTargetCode('Kabyle'), translationTargetCode('kabyle')]).toEqual(['kab', undefined]);
  expect([translationTargetLabel('cmn-Hant'), translationTargetLabel('')]).toEqual([
    'Chinese (Traditional)',
    undefined,
  ]);
});

test('a language that is offered by region goes by one name, however it was stored', () => {
  const brazil = 'Portuguese (Brazil)';
  const portugal = 'Portuguese (Portugal)';
  expect(['PORTUGUESE', 'pt', 'portuguese (portugal)', 'Spanish', ''].map(canonicalLanguage)).toEqual([
    brazil,
    brazil,
    portugal,
    'Spanish',
    '',
  ]);
  expect([languageDialect('pt'), languageDialect('Spanish')]).toEqual(['pt-BR', undefined]);
  // Only the exact 'Portuguese' is split into its two regions, in its place; the small
  // 'portuguese' passes through as it is.
  expect(withVariantChoices(['English', 'Portuguese', 'portuguese'])).toEqual([
    'English',
    brazil,
    portugal,
    'portuguese',
  ]);
  // A region without a variant of its own, such as pt-AO, falls back to the Brazilian name, which
  // the bare 'Portuguese' stands for too.
  expect([variantChoice('Portuguese', 'pt-PT'), variantChoice('Portuguese', 'pt-AO')]).toEqual([portugal, brazil]);
  expect(['Portuguese', 'pt', 'pt-BR', undefined].map(hasVariantChoices)).toEqual([true, true, false, false]);
  expect(languageTagName('not a tag', 'en')).toBe('not a tag');
  expect(LANGUAGES).toContain(brazil);
  expect(LANGUAGES).not.toContain('Portuguese');
  expect(new Set(LANGUAGES).size).toBe(LANGUAGES.length);
  expect(LANGUAGES.filter((name) => name !== 'Auto' && !languageCode(name))).toEqual([]);
});

// An empty list is an answer and gives 'voice', while undefined gives no outcome, the same as a
// list that holds pt-PT itself. A list with just the other region names what is used instead.
test.each([
  [['pt-BR'], { used: 'pt-BR' }],
  [[], 'voice'],
  [['pt-PT'], undefined],
  [undefined, undefined],
])('an engine that renders %j does this with European Portuguese', (rendered, outcome) => {
  expect(dialectOutcome('pt-PT', rendered)).toEqual(outcome);
});

test('languages are found by name, own name, code, flag and without accents', () => {
  const all = options(LANGUAGES);
  const found = (query: string) => values(rankOptions(all, query, []));
  expect(found('brazil')[0]).toBe('Portuguese (Brazil)');
  expect(found('port bra')).toEqual(['Portuguese (Brazil)']);
  expect(found('pt-br')[0]).toBe('Portuguese (Brazil)');
  expect(found('mandarin')).toEqual(['Chinese']);
  expect(found('espanol')[0]).toBe('Spanish');
  // Others are spoken in Spain, too.
  expect([found('spa')[0], found('es')[0]]).toEqual(['Spanish', 'Spanish']);
  expect(found('🇯🇵')).toEqual(['Japanese']);
  expect(found('no such tongue')).toEqual([]);
  const arabic = languageOptions(['German'], 'ar', 'x')[0];
  expect(arabic).toMatchObject({ label: 'الألمانية', native: 'Deutsch' });
  // French writes languages small within a sentence, and large where a list begins with them.
  expect(languageOptions(['Spanish'], 'fr', 'x')[0]?.label).toBe('Espagnol');
});

test('the menu leads with automatic and recent choices and hides what the engine cannot speak', () => {
  const names = ['Auto', 'English', 'French', 'German', 'Portuguese (Brazil)', 'Portuguese (Portugal)', 'Thai', 'Zulu'];
  const recents = ['German', 'French', 'Thai'];
  const menu = (query = '', more: { expanded?: boolean; toggle?: boolean } = {}) =>
    layoutMenu({
      sorted: rankOptions(options(names, ['Thai', 'Zulu']), query, recents),
      query,
      recents,
      columns: 2,
      expanded: false,
      labels,
      ...more,
    });
  // Thai is recent but unsupported, so it is missing from the recent row and counts with Zulu as
  // hidden. German comes before French because the recent list says so, not the alphabet.
  const closed = menu();
  expect(closed.rows.map((row) => (row.kind === 'items' ? values(row.items) : row.key))).toEqual([
    ['Auto'],
    'recent-header',
    ['German', 'French'],
    'available-header',
    ['English'],
    'available-family:pt',
    ['Portuguese (Brazil)', 'Portuguese (Portugal)'],
    'more',
  ]);
  // Position counts the choices from zero and skips headers: six options take 0 to 5, so the last
  // row is 6 and the size 7. Expanded, the two hidden ones join in and make 9.
  expect(closed.rows.at(-1)).toEqual({ kind: 'more', key: 'more', hidden: 2, expanded: false, position: 6 });
  expect([closed.navigation.at(-1), closed.size]).toEqual([MORE_ROW, 7]);
  expect(menu('', { expanded: true }).size).toBe(9);
  expect(menu('', { toggle: false }).rows.map(({ key }) => key)).not.toContain('more');
  // A search shows unsupported matches right away, without the row that unfolds them.
  expect(menu('th').rows.map(({ key }) => key)).toEqual(['unavailable-header', 'unavailable:Thai']);
});

// Null sets no limit, while an empty list refuses English and still lets 'Auto' through. Names and
// codes both match, but a bare 'Portuguese' does not cover the Brazilian variant.
test.each([
  ['Auto', [], true],
  ['English', [], false],
  ['English', null, true],
  ['English', ['en'], true],
  ['pt-BR', ['Portuguese (Brazil)'], true],
  ['Portuguese (Brazil)', ['Portuguese'], false],
  ['Klingon', ['English', 'unknown'], false],
])('%s with an engine that speaks %j: %s', (name, supported, outcome) => {
  expect(languageSupported(name, supported)).toBe(outcome);
});

test('only a current list of engines may refuse a language', async () => {
  const client = new QueryClient();
  const supported = () => cachedTtsLanguagesSupported(client, 'clone', ['Thai']);
  expect(supported()).toBe(true);
  client.setQueryData(queryKeys.engines, {
    tts: { active: 'a', backends: [{ id: 'a', supported_language_names: ['English'] }] },
  });
  expect(supported()).toBe(false);
  // Invalidating keeps the data but marks it stale, and a stale list no longer counts as a
  // refusal.
  await client.invalidateQueries({ queryKey: queryKeys.engines });
  expect(supported()).toBe(true);
});
