import type { LanguageCode } from '../languages.ts';
import { readAroundPhones } from '../phones.ts';

/** In these the synthesizer would spell an English word letter by letter. */
const SPELLING: readonly string[] = ['ja', 'ky'] satisfies LanguageCode[];

const SIGNS: ReadonlyMap<string, string> = new Map([
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
]);
const PARTS = /[&<>]|\p{Script=Latin}+(?:['’ -]\p{Script=Latin}+)*/gu;

export const needsMarks = (language: string): boolean => SPELLING.includes(language);

/** Marks the English words of a text, so that they are read as English. */
export const markEnglish = (text: string): string =>
  readAroundPhones(text, (words) =>
    words.replaceAll(PARTS, (part) => SIGNS.get(part) ?? ` <voice xml:lang="en-us">${part}</voice> `),
  );
