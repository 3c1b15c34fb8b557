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

/** Keeps terms out of the translator's hands. `restore` puts their own translations in their places. */
export function guardTerms(terms: readonly Term[]) {
  const known = terms.filter(({ source }) => source.trim()).toSorted((a, b) => b.source.length - a.source.length);
  const places = new Map(known.map(({ source }, at) => [source.trim().toLowerCase(), at]));
  const words = [...places.keys()].map(literally);
  const any = new RegExp(String.raw`(?<![\p{L}\p{N}])(?:${words.join('|')})(?![\p{L}\p{N}])`, 'giu');
  return {
    guard: (text: string) =>
      known.length > 0 ? text.replaceAll(any, (word) => markOf(places.get(word.toLowerCase()) ?? 0)) : text,
    restore: (text: string) => text.replaceAll(MARK, (mark, at: string) => known[Number(at)]?.target.trim() ?? mark),
  };
}
