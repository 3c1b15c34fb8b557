import { literally } from '#shared/utils/literally.ts';

/** Scripts that are written without blanks, where a word may begin and end anywhere. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Khmer}\p{Script=Lao}]/u;
const CAPITALS = /^\P{Ll}*\p{Lu}\P{Ll}*\p{Lu}\P{Ll}*$/u;

const tidy = (word: string) => word.trim().replaceAll(/\s+/g, ' ');

interface Manner {
  /** "US" is another word than "us"; other words are the same however they are written. */
  tellsCapitals?: boolean;
}

/** Puts pronunciations in the place of their words, but not inside of tags. */
export function pronouncer(
  lexicon: Readonly<Record<string, unknown>>,
  { tellsCapitals = false }: Manner = {},
): (text: string) => string {
  const plain = (word: string) => tidy(word).toLowerCase();
  const keyOf = (word: string) => (tellsCapitals && CAPITALS.test(word) ? tidy(word) : plain(word));
  const entries = new Map(
    Object.entries(lexicon).flatMap(([word, sound]) =>
      typeof sound === 'string' ? [[keyOf(word), sound] as const] : [],
    ),
  );
  entries.delete('');
  if (entries.size === 0) return (text) => text;
  const edge = (sign: string | undefined, rule: string) => (UNSPACED.test(sign ?? '') ? '' : rule);
  const words = [...entries.keys()]
    // Of two words that begin alike the longer one counts.
    .toSorted((one, other) => other.length - one.length)
    .map((word) => {
      const pattern = literally(word).replaceAll(/\s+/g, '\\s+');
      return edge(word[0], '(?<![\\p{L}\\p{N}])') + pattern + edge(word.at(-1), '(?![\\p{L}\\p{N}])');
    });
  const pattern = new RegExp(`\\[[^[\\]]*\\]|${words.join('|')}`, 'giu');
  return (text) => text.replace(pattern, (found) => entries.get(tidy(found)) ?? entries.get(plain(found)) ?? found);
}
