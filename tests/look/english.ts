import { isName, type Texts } from './made-up-texts.ts';

/** Finds out whether a text was left in English, apart from names and what people have written. */
export type IsEnglish = (text: string) => boolean;

const without = (text: string, own: readonly string[]) =>
  own.reduce((left, words) => (left.includes(words) ? left.replaceAll(words, ' ') : left), text);

/** Where no word of the language is written as English ones are. */
export const byLetters =
  (own: readonly string[]): IsEnglish =>
  (text) =>
    (without(text, own).match(/\p{L}[\p{L}'’]+/gu) ?? []).some((word) => /^[a-z'’]+$/i.test(word) && !isName(word));

/** Where English uses the same letters: a sentence of the catalogue that has another wording here. */
export function bySentences(english: Texts, translated: Texts): IsEnglish {
  const left = new Set<string>();
  const compare = (texts: Texts, others: Texts) => {
    for (const [key, text] of Object.entries(texts)) {
      const other = others[key];
      if (typeof text === 'string') {
        if (other !== text) left.add(text);
      } else if (typeof other === 'object') compare(text, other);
    }
  };
  compare(english, translated);
  return (text) => left.has(text);
}
