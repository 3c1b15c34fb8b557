import { heldTogether } from '#shared/utils/held-together.ts';
import { nest, wantedTexts, type Texts } from '../../scripts/translations/catalogue-texts.ts';

/** What every language leaves as it is: placeholders, tags, markup, and whatever looks like an address or a number. */
const KEPT = /\{\{.*?\}\}|<\/?\d+>|\[[^\]]*\]+|\S*[/=_\d]\S*/;
const WORD = /[A-Za-z][A-Za-z'’]*/;

const NAMES = new Set(
  (
    'Ondrelle Cloud Agent Kestrane Hugging Face Linux Windows Debian Ubuntu Docker Chromium Chrome Firefox Python ' +
    'Whisper Cinematic Twilio Google Azure Microsoft Enter Escape Esc Tab Ctrl Alt Shift Space Cmd Markdown'
  ).split(' '),
);

/** Units, abbreviations and names written together, such as "GB", "URL" and "GitHub", are the same in every language. */
export const isName = (word: string): boolean => NAMES.has(word) || /[A-Z].*[A-Z]|[a-z][A-Z]|^k?Hz$/.test(word);

const ACCENTED: Record<string, string> = { a: 'á', e: 'é', i: 'í', o: 'ó', u: 'ú', y: 'ý', n: 'ñ', c: 'ç', s: 'š' };
const LATIN = 'abcdefghijklmnopqrstuvwxyz';
const ARABIC = 'ابجدهوزحطيكلمنسعفصقرشتثخذض';

/** Only one of them is longer than English, as no language of the other letters is. */
const ALPHABETS = {
  long: { letterFor: (letter: string) => ACCENTED[letter] ?? letter, growth: 1.5 },
  mirrored: { letterFor: (letter: string) => ARABIC[LATIN.indexOf(letter)] ?? letter, growth: 1 },
};

export type Alphabet = keyof typeof ALPHABETS;

/** A longer word has vowels that last longer. */
function speakOtherwise(word: string, alphabet: Alphabet): string {
  const { letterFor, growth } = ALPHABETS[alphabet];
  let spoken = '';
  for (const [at, letter] of word.split('').entries()) {
    const other = letterFor(letter.toLowerCase());
    const missing = Math.ceil((at + 1) * growth) - spoken.length;
    const times = /[aeiouy]/i.test(letter) ? Math.max(1, Math.min(3, missing)) : 1;
    spoken += (letter === letter.toLowerCase() ? other : other.toUpperCase()) + other.repeat(times - 1);
  }
  return spoken;
}

/** In Arabic they have letters of their own: behind a figure, Latin ones would change places with it. */
const UNIT = /^(?:[KMGT]i?B|k?Hz|dB|ms)$/;
/** Translators hold it together. */
const FACTOR = /^\d+×$/;

export const makeUpText = (english: string, alphabet: Alphabet): string =>
  english.replace(new RegExp(`${KEPT.source}|${WORD.source}`, 'g'), (part) =>
    FACTOR.test(part) && alphabet === 'mirrored'
      ? heldTogether(part)
      : KEPT.test(part) || (isName(part) && !(alphabet === 'mirrored' && UNIT.test(part)))
        ? part
        : speakOtherwise(part, alphabet),
  );

/** A whole catalogue, with the plural forms of the language under whose code it goes. */
export const makeUpTexts = (english: Texts, alphabet: Alphabet, code: string): Texts =>
  nest([...wantedTexts(code, english)].map(([key, text]) => [key, makeUpText(text.english, alphabet)] as const));
