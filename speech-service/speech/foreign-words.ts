import type { LanguageCode } from './languages.ts';

/** In these the synthesizer would spell an English word letter by letter. */
const SPELLING: readonly string[] = ['ja', 'ky'] satisfies LanguageCode[];

const SIGNS: ReadonlyMap<string, string> = new Map([
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
]);
/** Sounds that are spelt out already come first: they stay as they are. */
const PARTS = /\[\[.*?\]\]|[&<>]|\p{Script=Latin}+(?:['’ -]\p{Script=Latin}+)*/gu;

export const needsMarks = (language: string): boolean => SPELLING.includes(language);

/** Marks the English words of a text, so that they are read as English. */
export const markEnglish = (text: string): string =>
  text.replaceAll(PARTS, (part) => {
    if (part.startsWith('[')) return part;
    return SIGNS.get(part) ?? ` <voice xml:lang="en-us">${part}</voice> `;
  });
