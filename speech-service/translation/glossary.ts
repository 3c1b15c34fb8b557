import * as v from 'valibot';
import { literally } from '#shared/utils/literally.ts';
import { growing } from '#shared/utils/stored.ts';
import { optional } from '#shared/wire/fields.ts';

export interface Term {
  source: string;
  target: string;
  /** What a translator should know of it. */
  note?: string;
}

/** One of a dub's own terms. */
export const keptTerm = growing({
  id: v.string(),
  source: v.string(),
  target: v.string(),
  note: v.string(),
  /** It was found in the lines. */
  auto: optional(v.boolean()),
  /** Into which it is translated so. Without one it counts for every language. */
  target_lang: optional(v.string()),
});
export type KeptTerm = v.InferOutput<typeof keptTerm>;

/** Stands for a term while the rest is translated: no language has such a word, so it goes through as it is. */
const markOf = (at: number) => `Xq${at}z`;
const MARK = /Xq(\d+)z/gi;

/** Written without blanks between words. */
const UNSPACED = String.raw`[\p{scx=Hani}\p{scx=Hira}\p{scx=Kana}\p{scx=Thai}\p{scx=Laoo}\p{scx=Khmr}\p{scx=Mymr}]`;
const KATAKANA = String.raw`[\p{scx=Kana}&&\p{L}]`;
const LETTER = String.raw`[[\p{L}\p{M}\p{N}]--${UNSPACED}]`;
/** Korean words go on with what other languages say in words of their own. */
const LETTER_BEHIND = String.raw`[${LETTER}--\p{scx=Hang}]`;

const isWritten = (letters: string, text: string) => new RegExp(`^${letters}$`, 'v').test(text);

/** Finds a term, but not a part of another word, as far as letters tell where one ends. */
function patternOf(term: string): string {
  const letters = Array.from(term);
  const [before, behind] = [
    { end: letters[0]!, others: LETTER },
    { end: letters.at(-1)!, others: LETTER_BEHIND },
  ].map(({ end, others }) => (isWritten(KATAKANA, end) ? KATAKANA : isWritten(UNSPACED, end) ? '[]' : others));
  return `(?<!${before})${literally(term)}(?!${behind}|\\p{M})`;
}

/** Keeps terms out of the translator's hands. `restore` puts their own translations in their places. */
export function guardTerms(terms: readonly Term[]) {
  const known = terms
    .map(({ source, target }) => ({ source: source.trim(), target: target.trim() }))
    .filter(({ source }) => source)
    .toSorted((a, b) => b.source.length - a.source.length);
  // Of several translations of a term the first counts.
  const places = new Map(known.map(({ source }, at) => [source.toLowerCase(), at] as const).toReversed());
  const any = new RegExp(known.map(({ source }) => patternOf(source)).join('|'), 'giv');
  const guarded = (word: string) => {
    const at = places.get(word.toLowerCase());
    return at === undefined ? word : markOf(at);
  };
  return {
    guard: (text: string) => (known.length > 0 ? text.replaceAll(any, guarded) : text),
    restore: (text: string) => text.replaceAll(MARK, (mark, at: string) => known[Number(at)]?.target ?? mark),
  };
}
