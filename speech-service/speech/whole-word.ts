import { literally } from '#shared/utils/literally.ts';

/** Written without blanks between words, which may begin and end anywhere. */
const UNSPACED = String.raw`[\p{scx=Hani}\p{scx=Hira}\p{scx=Kana}\p{scx=Thai}\p{scx=Laoo}\p{scx=Khmr}\p{scx=Mymr}]`;
/** Foreign names, which other letters set apart. */
const KATAKANA = String.raw`[\p{scx=Kana}&&\p{L}]`;
const LETTER = String.raw`[[\p{L}\p{M}\p{N}]--${UNSPACED}]`;
/** Korean words go on with what other languages say in words of their own. */
const LETTER_BEHIND = String.raw`[${LETTER}--\p{scx=Hang}]`;

const isKatakana = new RegExp(`^${KATAKANA}$`, 'v');
const isUnspaced = new RegExp(`^${UNSPACED}$`, 'v');

/** What may not stand beside the letter that a word ends with. */
const beside = (end: string | undefined, others: string): string =>
  isKatakana.test(end ?? '') ? KATAKANA : isUnspaced.test(end ?? '') ? '[]' : others;

/**
 * A pattern, to be used with the flag "v", that finds a word or several, however far apart they stand. It finds no part of
 * another word, as far as letters tell where one ends.
 */
export function wholeWord(word: string): string {
  const letters = Array.from(word);
  const before = beside(letters[0], LETTER);
  const behind = beside(letters.at(-1), LETTER_BEHIND);
  return String.raw`(?<!${before})${literally(word).replaceAll(/\s+/g, String.raw`\s+`)}(?!${behind}|\p{M})`;
}
