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
 * A pattern, to be used with the flag "v", that finds any of these words, each of which may be several, however far apart
 * they stand. It finds no part of another word, as far as letters tell where one ends. Of words that begin alike the first
 * counts. What stands before them is looked at once for all: for each by itself, a book would take minutes.
 */
export function wholeWords(words: readonly string[]): string {
  const groups = new Map<string, { behind: string; patterns: string[] }[]>();
  for (const word of words) {
    const letters = Array.from(word);
    const before = beside(letters[0], LETTER);
    const behind = beside(letters.at(-1), LETTER_BEHIND);
    const pattern = literally(word).replaceAll(/\s+/g, String.raw`\s+`);
    const runs = groups.get(before) ?? [];
    groups.set(before, runs);
    const last = runs.at(-1);
    if (last?.behind === behind) last.patterns.push(pattern);
    else runs.push({ behind, patterns: [pattern] });
  }
  const inRun = ({ behind, patterns }: { behind: string; patterns: string[] }) =>
    String.raw`(?:${patterns.join('|')})(?!${behind}|\p{M})`;
  return [...groups].map(([before, runs]) => `(?<!${before})(?:${runs.map(inRun).join('|')})`).join('|');
}
