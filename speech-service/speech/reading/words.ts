import { literally } from '#shared/utils/literally.ts';
import type { Table } from './table.ts';

/** Stands behind the full stop of a last word, so that its sentence still has an end where the word was abbreviated. */
export const END = '\uE003';

/** `openers`: what a sentence begins with, as a pattern. */
export function endMarker(openers = String.raw`\p{Lu}`): (text: string) => string {
  const next = String.raw`\s+(?:["\p{Ps}\p{Pi}¿¡–—-]\s?){0,3}(?:${openers})`;
  const lastWord = new RegExp(String.raw`(?<=\p{L})\.(?=["\p{Pe}\p{Pf}]*(?:${next}|\s*$|[^\S\n]*\n))`, 'gu');
  return (text) => text.replaceAll(lastWord, `.${END}`);
}
export const unmarkEnds = (text: string): string => text.replaceAll(`.${END}`, '.').replaceAll(END, '.');

/** People leave the blank in "т. е." out, or protect it. */
const BLANK = String.raw`${END}?[^\S\n]?`;

const withoutBlanks = (written: string) => written.replaceAll(/[\s\uE003]/g, '');

/** Nothing tells where a word of these ends; Latin letters between them need no blank either. */
const UNPARTED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}]$/u;

function endOf(word: string): string {
  if (!/[\p{L}\p{M}\p{N}]$/u.test(word) || UNPARTED.test(word)) return '';
  const letters = /\p{Script=Latin}\p{N}?$/u.test(word) ? String.raw`\p{Script=Latin}` : String.raw`\p{L}`;
  return String.raw`(?![${letters}\p{N}\p{M}'’]|\/\p{L})`;
}

/** A pattern that finds any of some words, the longest first. */
export function anyOf(words: readonly string[]): string {
  const patterns = words
    .toSorted((one, other) => other.length - one.length)
    .map((word) => {
      const pattern = literally(word).replaceAll(' ', BLANK);
      return pattern + endOf(word);
    });
  return patterns.length > 0 ? patterns.join('|') : '(?!)';
}

/** Finds what belongs to a word, whether people write it with its blanks or without. */
export function finder<T>(words: Readonly<Record<string, T>>): (found: string) => T | undefined {
  const known = new Map(Object.entries(words).map(([word, said]) => [withoutBlanks(word), said]));
  return (found) => known.get(withoutBlanks(found));
}

/** A pattern of small words that also finds them with a capital, as at the start of a sentence. */
export const atStartToo = (words: string): string =>
  words.replaceAll(/(?<![\p{L}[])\p{Ll}/gu, (first) => `[${first}${first.toUpperCase()}]`);

export const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

interface Place {
  /** What has to follow, as a pattern. */
  next?: string;
  /** Whether a sentence may end there. */
  ends?: boolean;
}

/** Puts words in the place of abbreviations. */
export function wordReader(words: NonNullable<Table['beforeNames']>, { next, ends = false }: Place = {}) {
  const capitals = Object.entries(words).map(([word, said]) => [capitalised(word), said]);
  const all: typeof words = { ...Object.fromEntries(capitals), ...words };
  const find = finder(all);
  const any = anyOf(Object.keys(all));
  const pattern = String.raw`(?<![\p{L}\p{N}\p{M}]|\p{L}\.)(${any})`;
  // Titles stand in a row, too.
  const rest = next ? String.raw`${END}?\s*(?=(${next}|${any}))` : ends ? '()' : `${END}?()`;
  const written = new RegExp(pattern + rest, 'gu');
  return (text: string): string =>
    text.replaceAll(written, (_, word: string, following: string) => {
      const said = find(word)!;
      return (typeof said === 'string' ? said : said(following)) + (next ? ' ' : '');
    });
}
