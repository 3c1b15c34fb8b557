/*
 * Checks the translations and the tools that judge them. English is flattened to keys and texts,
 * from which wantedTexts works out what a language needs, plural forms included; catalogueFaults
 * and missingTexts then compare a catalogue with that. The first tests run over the real
 * catalogues, the later ones over small samples with known results. Merging and the list of doubts
 * are tested on samples too.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SUPPORTED_LOCALES } from '#page/i18n/locales.ts';
import * as asked from '#page/i18n/locales/en.ts';
import { catalogueFaults, MARKUP, missingTexts } from '../../../scripts/translations/catalogue-faults.ts';
import { flatten, wantedTexts, type Texts } from '../../../scripts/translations/catalogue-texts.ts';
import { english } from '../../../scripts/translations/english.ts';
import { readCatalogue, readFollowed, textsOf, translatedLanguages } from '../../../scripts/translations/catalogues.ts';
import { listDoubts } from '../../../scripts/translations/doubts.ts';
import { mergeTexts, textsDue } from '../../../scripts/translations/merging.ts';
import { sumOf } from '../../../scripts/translations/sum.ts';

const page = join(import.meta.dirname, '../../../src/renderer/src');
const languages = translatedLanguages();

test('English is written cleanly', () => {
  const texts = flatten(english);
  expect(catalogueFaults('en', texts, wantedTexts('en', english))).toEqual([]);
  // Markup is allowed in these two texts only; a new one has to be added here on purpose.
  const markup = [...texts].filter(([, text]) => text.match(MARKUP)).map(([key]) => key);
  expect(markup.toSorted()).toEqual(['backendUnreachable.server', 'keyboard.footer']);
});

test.each(languages)('%s is a language of the pickers, whole and without a fault', (language) => {
  expect(SUPPORTED_LOCALES).toContain(language);
  const { texts } = readCatalogue(language);
  const wanted = textsOf(language);
  // The second argument is shown on failure and names the command that lists what is left to do.
  expect(missingTexts(texts, wanted), `npm run translations -- todo ${language}`).toEqual([]);
  expect(catalogueFaults(language, texts, wanted)).toEqual([]);
});

// With no translated language there is nothing that could follow the English, so the test is left
// out.
test.runIf(languages.length > 0)('translations follow the English of today', () => {
  const followed = readFollowed();
  // The sum recorded for a key is that of the English its translations were made from; a different
  // sum means that the English has changed since.
  const changed = [...flatten(english)].filter(([key, text]) => followed.get(key) !== sumOf(text)).map(([key]) => key);
  expect(changed, 'npm run translations -- changed lists them with their translations').toEqual([]);
});

/** What is found when the English is translated so. */
const faultsOf = (language: string, original: string, text: string, key = 'app.text') =>
  catalogueFaults(language, new Map([[key, text]]), new Map([[key, { english: original, source: key }]]));

// Each row breaks one rule and keeps the others. Numbers are compared without their separators:
// 20,000 is wanted as 20000, so "2 000" fails while "5 MB" passes. Letters that look alike count
// by their script: the first letter of the Russian "СPU" is Cyrillic, the next one Latin.
test.each([
  ['pl', 'Hello {{name}}', 'Cześć {{nazwa}}', 'has the values "{{nazwa}}" instead of "{{name}}"'],
  ['pl', 'Hello {{name}}', 'Cześć {{name}}}}', 'has a broken placeholder'],
  ['pl', 'Hello', '', 'is empty'],
  ['pl', 'Hello', ' Cześć', 'begins or ends with a blank'],
  ['pl', 'Hello', 'Cześć\nwam', 'holds a line break or a tab'],
  ['pl', 'Wait…', 'Chwila...', 'has three full stops instead of …'],
  ['pl', 'Hello', 'Cześć'.normalize('NFD'), 'is not in composed letters (NFC)'],
  ['pl', 'Hello', '<b>Cześć</b>', 'has the stray markup </b> <b>'],
  ['pl', 'Write [pause 0.5s]', 'Napisz [pauza 0,5 s]', 'lacks [pause 0.5s]'],
  ['pl', 'A call for {name}', 'Rozmowa dla {imię}', 'lacks {name}'],
  ['pl', 'Say [question-en]', 'Powiedz [pytanie-en]', 'lacks [question-en]'],
  ['pl', 'Set WAIT_S or --all', 'Ustaw CZEKAJ albo --all', 'lacks WAIT_S'],
  ['pl', 'At most 20,000 letters or 5 MB', 'Najwyżej 2 000 liter albo 5 MB', 'lacks 20000'],
  ['pl', '🎉 Thank you', 'Dziękujemy', 'lacks 🎉'],
  ['nl', 'The folder is not yours', 'The folder is not yours', 'is left in English'],
  ['nl', 'Clean the line', 'Clean the regel', 'is left in English'],
  ['ja', 'Save', 'Save', 'is left in English'],
  ['ru', 'CPU', 'СPU', 'has "СP" from another script'],
  ['de', 'Save', 'Спас', 'has "С" from another script'],
  ['zh-TW', 'Settings', '设定', 'has "设" from the other Chinese script'],
  ['zh-CN', 'Settings', '設置', 'has "設" from the other Chinese script'],
  ['de', 'Delete “{{name}}”?', '“{{name}}” löschen?', 'has the mark ”, where this language writes „“'],
  ['fr', 'The engine', "L'engin", "has ' instead of ’"],
  ['fr', 'Delete?', 'Supprimer ?', 'lacks a no-break space'],
  ['fr', 'Up to {{pct}}%', 'Jusqu’à {{pct}}%', 'lacks a no-break space'],
  ['ar', '{{from}} → {{to}}', '{{from}} → {{to}}', 'has → instead of ←'],
  ['ar', 'One file (.zip)', 'ملف واحد (.zip)', 'has "."'],
  ['es', 'Choose a voice', 'Elija una voz', 'has "Elija", which docs/translating/es.md rules out'],
])('in %s, "%s" as "%s" is a fault: %s', (language, original, text, fault) => {
  // The list must hold exactly one fault, so a sample that breaks a second rule by accident fails
  // as well.
  expect(faultsOf(language, original, text)).toEqual([expect.stringContaining(`app.text ${fault}`)]);
});

// These rules hang on the key, not on the language. The long sample has 12 times 11 letters less
// the trimmed blank, 131 in all, and so goes over 120.
test.each([
  ['app.name', 'Ondrelle', 'Ondrela', 'is "Ondrelle" in every language'],
  ['nav.settings', 'Settings', 'Ustawienia '.repeat(12).trim(), 'is longer than the 120 characters'],
  ['bootstrap.checking', 'Checking…', 'Sprawdzanie', 'has to end in …'],
  ['about.self_check_failed', 'It failed: {{message}}', '{{message}} – błąd', 'has to end in {{message}}'],
  ['settings.reset_confirm_word', 'RESET', 'USUŃ TO', 'has to be one word'],
])('%s does its duty', (key, original, text, fault) => {
  expect(faultsOf('pl', original, text, key)).toEqual([expect.stringContaining(`${key} ${fault}`)]);
});

// The counterpart to the faults above: Arabic turns the arrow round, French sets no-break spaces
// inside its quotation marks and before ? and %, German writes 1.000 for 1,000, and words quoted
// from the English may stay.
test('what belongs to a language is no fault', () => {
  const good = [
    ['ar', 'Delete “{{name}}”? Settings → Models', 'حذف «{{name}}»؟ الإعدادات ← النماذج'],
    ['fr', 'Delete “{{name}}”? 0.5 s, {{pct}}%', 'Supprimer «\u00A0{{name}}\u00A0»\u00A0? 0,5 s, {{pct}}\u00A0%'],
    ['ja', '{{gpu}} · CUDA', '{{gpu}} · CUDA'],
    ['de', 'Set “A call comes in” to 1,000', 'Stellen Sie “A call comes in” auf 1.000'],
  ] as const;
  for (const [language, original, text] of good) expect(faultsOf(language, original, text)).toEqual([]);
});

test('a catalogue has every text, and each plural form that its language asks for', () => {
  const original: Texts = { app: { hello: 'Hello', files_one: '{{count}} file', files_other: '{{count}} files' } };
  const formsOf = (language: string) =>
    [...wantedTexts(language, original)].map(([key, { repeats }]) => [key, repeats]);
  // Polish has four plural forms where English has two, so a single pair of texts grows to four
  // keys.
  expect(formsOf('pl').map(([key]) => key)).toEqual([
    'app.hello',
    ...['one', 'few', 'many', 'other'].map((form) => `app.files_${form}`),
  ]);
  // Japanese has no singular of its own. The key is still wanted, but it may repeat the text of
  // files_other; the same goes for the Spanish form "many".
  expect(formsOf('ja')).toContainEqual(['app.files_one', 'app.files_other']);
  expect(formsOf('es')).toContainEqual(['app.files_many', 'app.files_other']);

  const wanted = wantedTexts('ar', original);
  // Arabic has six forms. Three are given here, so the other three and app.hello are missing.
  const texts = new Map([
    ['app.files_zero', 'لا ملفات'],
    ['app.files_two', 'ملفان'],
    ['app.files_few', 'ملفات'],
    ['app.bye', 'وداعًا'],
  ]);
  expect(missingTexts(texts, wanted)).toEqual(['app.hello', 'app.files_one', 'app.files_many', 'app.files_other']);
  // "zero" and "two" each stand for one number and may leave out the count. "few" covers several
  // numbers and has to show it.
  expect(catalogueFaults('ar', texts, wanted)).toEqual([
    'app.files_few has the values "" instead of "{{count}}"',
    expect.stringContaining('app.bye has no English'),
  ]);
});

test('a translation is due again when its English has changed, also before it arrived', () => {
  const wanted = (hello: string) =>
    wantedTexts('ja', { app: { hello, day_one: 'A day', day_other: '{{count}} days' } });
  // day_one is not given; merging fills it from day_other, which it repeats in Japanese.
  const given = new Map([
    ['app.hello', 'こんにちは'],
    ['app.day_other', '{{count}} 日'],
  ]);
  const nothing = { texts: new Map<string, string>(), followed: new Map<string, string>() };
  const work = mergeTexts(wanted('Hello'), nothing, given, new Map());
  expect([...work.texts]).toEqual([
    ['app.hello', 'こんにちは'],
    ['app.day_one', '{{count}} 日'],
    ['app.day_other', '{{count}} 日'],
  ]);
  expect(textsDue(wanted('Hello'), work)).toEqual([]);
  // Only the text whose English differs from the one recorded at merging is due; the days stay
  // settled.
  expect(textsDue(wanted('Good day'), work).map(([key]) => key)).toEqual(['app.hello']);

  // The last map tells which English a given text was made from. This one was made from "Hello",
  // which is already out of date when it arrives, so it is stored but due at once.
  const late = mergeTexts(wanted('Good day'), nothing, given, new Map([['app.hello', 'Hello']]));
  expect(textsDue(wanted('Good day'), late).map(([key]) => key)).toEqual(['app.hello']);
  // With an empty map the given texts count as made from the present English. Handing in the same
  // words again therefore settles a text that was due.
  expect(textsDue(wanted('Good day'), mergeTexts(wanted('Good day'), work, given, new Map()))).toEqual([]);
});

test('readers are shown what may be wrong', () => {
  const texts = { a: 'Speichern', b: 'Sichern', c: 'Speichern', d: 'Redner', e: 'Jetzt abbrechen' };
  const originals = { a: 'Save', b: 'Save', c: 'Store', d: 'Speakers', e: 'Cancel' };
  const page = '| English | de |\n| --- | --- |\n| speaker | Sprecher |';
  const lists = listDoubts(flatten(texts), wantedTexts('de', originals), page);
  // The lists hold one English text with two translations, one translation for two English texts,
  // a translation without the word that the table sets for "speaker", and the pair Cancel and
  // "Jetzt abbrechen".
  expect(Object.values(lists)).toEqual([
    ['Save = Speichern (a) | Sichern (b)'],
    ['Speichern = Save (a) | Store (c)'],
    ['sprecher? d: Speakers = Redner'],
    ['e: Cancel = Jetzt abbrechen'],
  ]);
});

test('a key that is put together at run time begins like some that exist', () => {
  const keys = [...flatten(asked).keys()];
  // Takes the fixed start of a key in calls of t or tr, up to the first gap: "nav." from a key
  // written as `nav.${page}`. If no English key begins so, whatever fills the gap can't lead to a
  // text.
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
