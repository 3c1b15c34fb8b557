import { flatten, type Texts } from '../../scripts/translations/catalogue-texts.ts';
import { isName } from './made-up-texts.ts';

/** Finds what of a text was left in English, apart from names and what people have written. */
export type FindEnglish = (text: string) => string[];

const isLetter = (letter: string | undefined) => letter !== undefined && /\p{L}/u.test(letter);

/** Takes out whole words only: "key" isn't a part of "keyboard". */
export function without(text: string, own: readonly string[]): string {
  let left = text;
  for (const words of own)
    for (let at = left.indexOf(words); at >= 0; at = left.indexOf(words, at + 1)) {
      const end = at + words.length;
      if (isLetter(left[at - 1]) || isLetter(left[end])) continue;
      left = `${left.slice(0, at)}|${left.slice(end)}`;
    }
  return left;
}

const isPlace = (part: string) => /\d|\w[./_:@•]+\w|^\W*[./]\w/.test(part);
const isEnglishWord = (word: string) => /^[a-z'’]{3,}$/i.test(word) && !isName(word);

/** Where no word of the language is written as English ones are. */
export const byLetters =
  (own: readonly string[]): FindEnglish =>
  (text) =>
    without(text.replaceAll(/\[+[^\]]*\]+|\u2068\/[^\u2069]*/g, '|').replaceAll(/[\u2066-\u2069]/g, ''), own)
      .split(/\S*(?:\||(?![A-Za-z])\p{L})\S*/u)
      .filter((words) =>
        words.split(/\s+/).some((part) => !isPlace(part) && part.match(/[a-z'’]+/gi)?.some(isEnglishWord)),
      )
      .map((words) => words.trim());

/** Where English uses the same letters: a whole text of the catalogue that has another wording here. */
export function bySentences(own: readonly string[], english: Texts, translated: Texts): FindEnglish {
  const others = flatten(translated);
  const left = new Set([...flatten(english)].filter(([key, text]) => others.get(key) !== text).map(([, text]) => text));
  for (const text of [...others.values(), ...own]) left.delete(text);
  // The code of a language is no text.
  for (const text of left) if (/^[a-z]{2}$/.test(text)) left.delete(text);
  return (text) => (left.has(text) ? [text] : []);
}
