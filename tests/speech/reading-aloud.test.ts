import type { LanguageCode } from '#speech/speech/languages.ts';
import { readOut } from '#speech/speech/reading/read-out.ts';
import { asPhones, splitScript } from '#speech/speech/script.ts';
import { soundsOf } from '#speech/speech/synthesizer.ts';
import { expect, test } from 'vitest';

/** As a newspaper prints it, and as its reader says it. */
const SENTENCES: readonly (readonly [language: LanguageCode, printed: string, said: string])[] = [
  [
    'fr',
    "Le 15/03/2027 à 18 h 30, M. Dupont a payé 3 000 € pour le 2e étage, soit 80 m². Au XXe s., Louis XIV n'allait pas à 90 km/h.",
    "Le quinze mars deux mille vingt-sept à dix-huit heures trente, monsieur Dupont a payé trois mille euros pour le deuxième étage, soit quatre-vingts mètres carrés. Au vingtième siècle, Louis quatorze n'allait pas à quatre-vingt-dix kilomètres par heure.",
  ],
  [
    'ru',
    '15.03.2027 в 18.30 г-н Иванов заплатил 5 тыс. руб. за 21 главу. В XIX в. на 5-й странице не было 80 км/ч.',
    'Пятнадцатого марта две тысячи двадцать седьмого года в восемнадцать тридцать господин Иванов заплатил пять тысяч рублей за двадцать одну главу. В девятнадцатом веке на пятой странице не было восьмидесяти километров в час.',
  ],
];

/** Figures and words have slightly other vowels. */
const consonants = (sounds: string) => sounds.replaceAll(/[^bdfghklmnprstvzSZNTDxXQ()]/g, '');

test.each(SENTENCES)('%s: a newspaper is read aloud as its readers do', async (language, printed, said) => {
  const heard = async (text: string) => (await soundsOf(text, language)).map(consonants).filter(Boolean);
  const sounds = await heard(readOut(printed, language));
  expect(sounds).toEqual(await heard(said));
  // The synthesizer says so where it falls back to English.
  expect(sounds.join(' ')).not.toContain('(');
});

test('a title ends no sentence, but an abbreviation may', () => {
  const stretches = (text: string) => splitScript(readOut(text, 'fr'), [], true).map(({ words }) => words);
  expect(stretches('Voici la maison de la famille de M. Dupont.')).toEqual([
    'Voici la maison de la famille de monsieur Dupont.',
  ]);
  expect(readOut('Он заплатил 5 руб. Потом 6 руб. и ушёл.', 'ru')).toBe('Он заплатил 5 рублей. Потом 6 рублей и ушёл.');
});

test('thousands are one number, and a telephone number stays as it is', () => {
  for (const [written, read] of [
    ['5 000', '5000'],
    ['1\u{A0}250\u{202F}000,50', '1250000,50'],
    ['8 800 555 35 35'],
    ['+34 612 345 678'],
    ['612 345 678'],
    ['2027 500'],
  ] as const)
    expect(readOut(written, 'el')).toBe(read ?? written);
});

test('what was taught keeps its sound, and a mark its meaning', () => {
  const taught = asPhones('2 km');
  expect(readOut(`M. ${taught} a 2 km [pause 2 s]`, 'fr')).toBe(`monsieur ${taught} a 2 km [pause 2 s]`);
});
