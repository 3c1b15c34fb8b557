import * as v from 'valibot';
import { growing } from '#shared/utils/stored.ts';
import { optional } from '#shared/wire/fields.ts';
import { wholeWords } from '../speech/whole-word.ts';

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

const inShort = (word: string) => word.toLowerCase().replaceAll(/\s+/g, ' ');

/** Keeps terms out of the translator's hands. `restore` puts their own translations in their places. */
export function guardTerms(terms: readonly Term[]) {
  const known = terms
    .map(({ source, target }) => ({ source: source.trim(), target: target.trim() }))
    .filter(({ source }) => source)
    .toSorted((a, b) => b.source.length - a.source.length);
  // Of several translations of a term the first counts.
  const places = new Map(known.map(({ source }, at) => [inShort(source), at] as const).toReversed());
  const any = new RegExp(wholeWords(known.map(({ source }) => source)), 'giv');
  const guarded = (word: string) => {
    const at = places.get(inShort(word));
    return at === undefined ? word : markOf(at);
  };
  return {
    guard: (text: string) => (known.length > 0 ? text.replaceAll(any, guarded) : text),
    restore: (text: string) => text.replaceAll(MARK, (mark, at: string) => known[Number(at)]?.target ?? mark),
  };
}
