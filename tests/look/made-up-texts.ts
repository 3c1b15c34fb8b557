/** Texts of the interface: by namespace, some in groups of their own. */
export interface Texts {
  readonly [key: string]: string | Texts;
}

/** What every language leaves as it is: placeholders, tags, markup, addresses, and whatever holds a digit. */
const KEPT = /\{\{.*?\}\}|<\/?\d+>|\[[^\]]*\]+|\S*[/=_\d]\S*/;
const WORD = /[A-Za-z][A-Za-z'’]*/;

const NAMES = new Set(
  (
    'Ondrelle Cloud Agent Kestrane Hugging Face Linux Windows Debian Ubuntu Docker Chromium Chrome Firefox Python ' +
    'Whisper Cinematic Twilio Enter Escape Esc Tab Ctrl Alt Shift Space Cmd Hz ms kHz Demo'
  ).split(' '),
);

/** Units, abbreviations and names written together, such as "GB", "URL" and "GitHub", are the same in every language. */
export const isName = (word: string): boolean => NAMES.has(word) || /[A-Z].*[A-Z]|[a-z][A-Z]/.test(word);

const ACCENTED: Record<string, string> = { a: 'á', e: 'é', i: 'í', o: 'ó', u: 'ú', y: 'ý', n: 'ñ', c: 'ç', s: 'š' };
const LATIN = 'abcdefghijklmnopqrstuvwxyz';
const ARABIC = 'ابجدهوزحطيكلمنسعفصقرشتثخذض';

const ALPHABETS = {
  long: (letter: string) => ACCENTED[letter] ?? letter,
  mirrored: (letter: string) => ARABIC[LATIN.indexOf(letter)] ?? letter,
};

export type Alphabet = keyof typeof ALPHABETS;

/** Half again as long as the English word: its vowels last longer. */
function speakOtherwise(word: string, alphabet: Alphabet): string {
  let spoken = '';
  for (const [at, letter] of word.split('').entries()) {
    const other = ALPHABETS[alphabet](letter.toLowerCase());
    const missing = Math.round((at + 1) * 1.5) - spoken.length;
    const times = /[aeiouy]/i.test(letter) ? Math.max(1, Math.min(3, missing)) : 1;
    spoken += (letter === letter.toLowerCase() ? other : other.toUpperCase()) + other.repeat(times - 1);
  }
  return spoken;
}

export const makeUpText = (english: string, alphabet: Alphabet): string =>
  english.replace(new RegExp(`${KEPT.source}|${WORD.source}`, 'g'), (part) =>
    KEPT.test(part) || isName(part) ? part : speakOtherwise(part, alphabet),
  );

const FORMS = ['zero', 'one', 'two', 'few', 'many', 'other'];

/** A whole catalogue in a language that nobody speaks, with every plural form that some language has. */
export const makeUpTexts = (english: Texts, alphabet: Alphabet): Texts =>
  Object.fromEntries(
    Object.entries(english).flatMap(([key, text]): [string, string | Texts][] => {
      if (typeof text !== 'string') return [[key, makeUpTexts(text, alphabet)]];
      const other = makeUpText(text, alphabet);
      const [, family] = /^(.*)_other$/.exec(key) ?? [];
      if (family === undefined) return [[key, other]];
      return FORMS.filter((form) => form === 'other' || !(`${family}_${form}` in english)).map((form) => [
        `${family}_${form}`,
        other,
      ]);
    }),
  );
