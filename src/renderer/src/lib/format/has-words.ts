import { fold } from './fold.ts';

/** From here on a word may end otherwise in the text: "folders" finds "Folder", and "обновление" finds "Обновления". */
const LONG = 6;

const withoutEnding = (word: string) => (word.length < LONG ? word : word.slice(0, -1));

/** Whether every word that somebody types occurs in a text, in any order. */
export function hasWords(text: string, query: string): boolean {
  const folded = fold(text);
  return fold(query)
    .split(/\s+/)
    .every((word) => folded.includes(withoutEnding(word)));
}
