/*
 * Pins down how the source language, the dialect and the list of target languages of a dub are
 * worked out, when its translation counts as complete, and which addresses may be sent cookies.
 * The cases are plain calls with literal values; only the translation test first turns segments
 * into page lines with linesIn. They share no state, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { _cookieTransportAllowed } from '#page/lib/dubbing/cookie-files.ts';
import {
  dialectLabel,
  dialectMatchesLang,
  dialectOptionsFor,
  dialectWasIgnored,
  dubSourceLanguage,
  multiLangTargets,
} from '#page/lib/dubbing/languages.ts';
import { hasCompleteTranslation } from '#page/lib/dubbing/progress.ts';
import { dubLine, linesIn } from '#tests/support/page/dubbing.ts';

test.for([
  [' Auto ', 'de', 'de'],
  [' fr ', 'de', 'fr'],
  ['', 'und', undefined],
  [undefined, null, undefined],
] as const)('chosen %o and recognised %o, the source is in %o', ([chosen, detected, language]) => {
  expect(dubSourceLanguage(chosen, detected)).toBe(language);
});

test('a dialect is offered, kept and named for its own language', () => {
  expect([dialectOptionsFor('PT-br'), dialectOptionsFor('ja')]).toEqual([['pt-BR', 'pt-PT'], []]);
  // Only a tag with a region counts, and only for its own language, so a bare 'es' doesn't match
  // 'es'.
  expect([
    dialectMatchesLang('pt-PT', 'pt'),
    dialectMatchesLang('pt-PT', 'es'),
    dialectMatchesLang('es', 'es'),
    dialectMatchesLang('', 'es'),
  ]).toEqual([true, false, false, false]);
  expect([dialectLabel('es-AR', 'de'), dialectLabel('es-?')]).toEqual(['Argentinien', '?']);
});

// An answer that says nothing about the dialect didn't ignore it; only an explicit false does, and
// not when cinematic_skipped gives a reason.
test.for([
  [{ dialect: 'pt-BR', dialect_applied: false }, true],
  [{ dialect: 'pt-BR' }, false],
  [{ dialect: 'pt-BR', dialect_applied: false, cinematic_skipped: 'no-llm-configured' }, false],
] as const)('the answer %o ignored the dialect: %o', ([answer, ignored]) => {
  expect(dialectWasIgnored(answer)).toBe(ignored);
});

test('a run takes each language once, and none without a code', () => {
  const selected = [
    { lang: 'German', code: 'de' },
    { lang: '', code: 'fr' },
    { lang: 'German', code: 'de' },
    { lang: '?', code: 'und' },
  ];
  const [german, french] = [selected[0], { lang: 'FR', code: 'fr' }];
  expect(multiLangTargets('Auto', 'xx', selected)).toEqual([german, french]);
  // The current target comes first, and its name is kept over the 'FR' made from the code of the
  // nameless choice.
  expect(multiLangTargets('French', 'fr', selected)).toEqual([{ lang: 'French', code: 'fr' }, german]);
});

test('silent lines need no translation, nor does one that was left out in that language', () => {
  const lines = linesIn([
    dubLine('1', 'Hi', { translations: { es: 'Hola', fr: ' ' } }),
    dubLine('2', ' '),
    dubLine('3', 'OK', { skipped_langs: ['es'] }),
  ]);
  expect(['es', 'fr', ''].map((code) => hasCompleteTranslation(lines, code))).toEqual([true, false, false]);
  // Silent lines alone don't make a language complete, although none of them needs a translation.
  expect(hasCompleteTranslation([lines[1]!], 'es')).toBe(false);
});

test.for([
  ['http://127.0.0.1:3900', true],
  ['http://[::1]:3900/', true],
  ['https://speech.example', true],
  ['http://speech.example', false],
] as const)('cookies may be sent to %s: %o', ([address, allowed]) => {
  expect(_cookieTransportAllowed(address)).toBe(allowed);
});
