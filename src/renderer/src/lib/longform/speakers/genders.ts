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
  ofPronouns: GenderIn;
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

const wordsOf = (list: string) => new Set(list.toLowerCase().split(/[^\p{L}\p{M}’']+/u));

/** `pronouns` and `verbs`: those of the language. */
export function readGenders({ women, men }: GenderWords, pronouns: string, verbs: string): Genders {
  const [hers, his] = [wordsIn(women), wordsIn(men)];
  const those = (kind: (words: string) => boolean) => genderIn(hers.filter(kind), his.filter(kind));
  const isAmong = (list: ReadonlySet<string>) => (words: string) => words.split(' ').every((word) => list.has(word));
  const [isPronoun, isReference] = [isAmong(wordsOf(pronouns)), isAmong(wordsOf(`${pronouns} ${verbs}`))];
  return {
    ofWords: genderIn(hers, his),
    ofReferences: those((words) => words.includes('*') || isReference(words)),
    ofPronouns: those(isPronoun),
  };
}
