import type { Words } from './table.ts';

/** Stands behind the full stop of a last word, so that its sentence still has an end where the word was abbreviated. */
const END = '\uE003';
const LAST_WORD = /(?<=\p{L})\.(?=["\p{Pe}\p{Pf}]*(?:\s+["\p{Ps}\p{Pi}¿¡–—-]*\s*\p{Lu}|\s*$|[^\S\n]*\n))/gu;

export const markEnds = (text: string): string => text.replaceAll(LAST_WORD, `.${END}`);
export const unmarkEnds = (text: string): string => text.replaceAll(`.${END}`, '.').replaceAll(END, '.');

const ESCAPED = /[\\^$.*+?()[\]{}|/]/g;
/** People leave the blank in "т. е." out, or protect it. */
const BLANK = String.raw`${END}?[^\S\n]?`;

const withoutBlanks = (written: string) => written.replaceAll(/[\s\uE003]/g, '');

/** A pattern that finds any of some words, the longest first. */
export function anyOf(words: readonly string[]): string {
  const patterns = words
    .toSorted((one, other) => other.length - one.length)
    .map((word) => {
      const pattern = word.replaceAll(ESCAPED, String.raw`\$&`).replaceAll(' ', BLANK);
      return /[\p{L}\p{N}]$/u.test(word) ? String.raw`${pattern}(?![\p{L}\p{N}\p{M}'’])` : pattern;
    });
  return patterns.length > 0 ? patterns.join('|') : '(?!)';
}

/** Finds what belongs to a word, whether people write it with its blanks or without. */
export function finder<T>(words: Readonly<Record<string, T>>): (found: string) => T | undefined {
  const known = new Map(Object.entries(words).map(([word, said]) => [withoutBlanks(word), said]));
  return (found) => known.get(withoutBlanks(found));
}

const capitalised = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

/** Puts words in the place of abbreviations; those that stand before something else, which `next` tells, end no sentence. */
export function wordReader(words: Words, next = ''): (text: string) => string {
  const capitals = Object.entries(words).map(([word, said]) => [capitalised(word), said]);
  const all: Words = { ...Object.fromEntries(capitals), ...words };
  const find = finder(all);
  const pattern = String.raw`(?<![\p{L}\p{N}\p{M}])(${anyOf(Object.keys(all))})`;
  const written = new RegExp(next ? String.raw`${pattern}${END}?\s*${next}` : pattern, 'gu');
  return (text) => text.replaceAll(written, (_, word: string) => find(word) + (next && ' '));
}
