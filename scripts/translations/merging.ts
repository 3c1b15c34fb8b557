import type { WantedText } from './catalogue-texts.ts';
import { sumOf } from './sum.ts';

type Wanted = ReadonlyMap<string, WantedText>;
type Strings = ReadonlyMap<string, string>;

export interface Work {
  texts: Strings;
  /** By key of English, a short sum of the text that the translations follow. */
  followed: Strings;
}

/** A text that is its own key cannot change: another one takes its place. */
const isFollowed = ({ source, english }: WantedText, followed: Strings) =>
  source === english || followed.get(source) === sumOf(english);

/** What a language lacks, and what no longer says what the English says. */
export const textsDue = (wanted: Wanted, { texts, followed }: Work): [key: string, text: WantedText][] =>
  [...wanted].filter(([key, text]) => !text.repeats && !(texts.has(key) && isFollowed(text, followed)));

/**
 * Adds what was given to what was there, in the order of the catalogue. `sources` is the English that the translator
 * had, where it may have changed since.
 */
export function mergeTexts(wanted: Wanted, before: Work, given: Strings, sources: Strings): Work {
  const texts = new Map<string, string>();
  const followed = new Map(before.followed);
  for (const [key, { english, source, repeats }] of wanted) {
    const now = given.get(key) ?? (repeats && given.get(repeats));
    const text = now ?? (repeats && before.texts.get(repeats)) ?? before.texts.get(key);
    if (text !== undefined) texts.set(key, text);
    if (now !== undefined && source !== english) followed.set(source, sumOf(sources.get(key) ?? english));
  }
  return { texts, followed };
}
