import { wholeWords } from '../speech/whole-word.ts';

const CAPITALS = /^\P{Ll}*\p{Lu}\P{Ll}*\p{Lu}\P{Ll}*$/u;

const tidy = (word: string) => word.trim().replaceAll(/\s+/g, ' ');
const plain = (word: string) => tidy(word).toLowerCase();

/** "US" is another word than "us"; other words are the same however they are written. */
export const wordKey = (word: string): string => (CAPITALS.test(word) ? tidy(word) : plain(word));

interface Manner {
  /** Goes by `wordKey`. */
  tellsCapitals?: boolean;
}

/** Puts pronunciations in the place of their words, but not inside of tags. */
export function pronouncer(
  lexicon: Readonly<Record<string, unknown>>,
  { tellsCapitals = false }: Manner = {},
): (text: string) => string {
  const keyOf = tellsCapitals ? wordKey : plain;
  const entries = new Map(
    Object.entries(lexicon).flatMap(([word, sound]) =>
      typeof sound === 'string' ? [[keyOf(word), sound] as const] : [],
    ),
  );
  entries.delete('');
  if (entries.size === 0) return (text) => text;
  // Of two words that begin alike the longer one counts.
  const words = [...entries.keys()].toSorted((one, other) => other.length - one.length);
  const pattern = new RegExp(String.raw`\[[^\[\]]*\]|${wholeWords(words)}`, 'giv');
  return (text) => text.replace(pattern, (found) => entries.get(tidy(found)) ?? entries.get(plain(found)) ?? found);
}
