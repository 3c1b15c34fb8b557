import { asPattern, BLANKLESS, wordsIn } from '#shared/utils/listed-words.ts';

/** Words that tell a woman from a man, as translators list them: "she, Mrs., sister". A star stands for letters. */
export interface GenderWords {
  women: string;
  men: string;
}
export type Gender = 'she' | 'he';
type GenderIn = (text: string) => Gender | undefined;

export interface Genders {
  /** By the first word of a text that tells. */
  ofWords: GenderIn;
  /** By those words alone that speak of somebody again, such as "she" and, in some languages, verbs. */
  ofReferences: GenderIn;
}

const LETTER = String.raw`[\p{L}\p{M}]`;
/** Arabic writes "and" and "so" together with the next word. */
const WORD_STARTS = `(?<=(?<!${LETTER})[وف]?)`;

/** A pattern for each of these words, the longest first. Where a language has no blanks, one may stand anywhere. */
export function anyOf(words: Iterable<string>): string {
  const patterns = Array.from(words, (word) => {
    const pattern = asPattern(word)
      .replaceAll('*', `${LETTER}+`)
      .replace(/^\p{Ll}/u, (first) => `[${first}${first.toUpperCase()}]`);
    return BLANKLESS.test(word) ? pattern : `${WORD_STARTS}${pattern}(?!${LETTER})`;
  });
  return patterns.length > 0 ? patterns.toSorted((one, other) => other.length - one.length).join('|') : '(?!)';
}

function genderIn(women: readonly string[], men: readonly string[]): GenderIn {
  const telling = new RegExp(`(${anyOf(women)})|${anyOf(men)}`, 'u');
  return (text) => {
    const found = telling.exec(text);
    if (!found) return undefined;
    return found[1] === undefined ? 'he' : 'she';
  };
}

/** `references`: lists with the pronouns and verbs of the language. */
export function readGenders({ women, men }: GenderWords, ...references: readonly string[]): Genders {
  const referring = new Set(references.flatMap((list) => list.toLowerCase().split(/[^\p{L}\p{M}’']+/u)));
  const refers = (words: string) => words.includes('*') || words.split(' ').every((word) => referring.has(word));
  const [hers, his] = [wordsIn(women), wordsIn(men)];
  return { ofWords: genderIn(hers, his), ofReferences: genderIn(hers.filter(refers), his.filter(refers)) };
}
