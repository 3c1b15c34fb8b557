import type { WantedText } from './catalogue-texts.ts';

interface Pair {
  key: string;
  english: string;
  text: string;
}

/** Groups that say one thing in one language and several in the other. */
function variants(pairs: Pair[], one: 'english' | 'text', several: 'english' | 'text'): string[] {
  const groups = new Map<string, Map<string, string>>();
  for (const pair of pairs) {
    const group = groups.get(pair[one]) ?? new Map<string, string>();
    groups.set(pair[one], group.set(pair[several], pair.key));
  }
  return [...groups]
    .filter(([, others]) => others.size > 1)
    .map(([same, others]) => `${same} = ${[...others].map(([other, key]) => `${other} (${key})`).join(' | ')}`);
}

const splitWords = (cell: string) =>
  cell
    .toLowerCase()
    .split(/\(.*?\)|[,;،؛、，；/]|\p{L}[\p{L} ]*: /u)
    .map((word) => word.trim())
    .filter(Boolean);

/** The table of words on a language's page: English words, and what stands for them. */
const readTerms = (page: string) =>
  [...page.matchAll(/^\| ([^|]+) \| ([^|]+) \|$/gm)]
    .slice(2)
    .map(([, english = '', words = '']) => ({ english: splitWords(english), words: splitWords(words) }));

/** What stays of a word in its other forms: ends change, in Arabic also the vowels between. */
const bare = (text: string) =>
  text
    .toLowerCase()
    .replaceAll(/\{\{\w+\}\}|(?<!\p{L})ال/gu, '')
    .replaceAll(/[\u064B-\u0652اأإآويىة]/g, '');
function stemOf(term: string): string {
  const longest = bare(term)
    .split(' ')
    .reduce((one, other) => (other.length > one.length ? other : one));
  return longest.slice(0, Math.max(3, longest.length - 2));
}

function departures(pairs: Pair[], page: string): string[] {
  return readTerms(page).flatMap(({ english, words }) => {
    const wanted = new RegExp(`\\b(?:${english.join('|')})s?\\b`);
    const stems = words.map(stemOf);
    return pairs
      .filter((pair) => wanted.test(bare(pair.english)))
      .filter(({ text }) => !stems.some((stem) => bare(text).includes(stem)))
      .map(({ key, english: original, text }) => `${words.join(', ')}? ${key}: ${original} = ${text}`);
  });
}

/** Labels have little room. */
const tooLong = (pairs: Pair[]) =>
  pairs
    .filter(({ english, text }) => english.length <= 24 && !/[.?!]$/.test(english) && text.length > 5 + english.length)
    .filter(({ english, text }) => text.length > 1.6 * english.length)
    .map(({ key, english, text }) => `${key}: ${english} = ${text}`);

/** What may be wrong in a language's texts, and only a reader can tell. `page` is the language's own, with its words. */
export function listDoubts(
  texts: ReadonlyMap<string, string>,
  wanted: ReadonlyMap<string, WantedText>,
  page: string,
): Record<string, string[]> {
  const pairs = [...texts].flatMap(([key, text]) => {
    const original = wanted.get(key);
    return original && !original.repeats ? [{ key, english: original.english, text }] : [];
  });
  return {
    'One English text, several translations': variants(pairs, 'english', 'text'),
    'Several English texts, one translation': variants(pairs, 'text', 'english'),
    'Other words than those of the language’s page': departures(pairs, page),
    'Labels that are much longer than the English': tooLong(pairs),
  };
}
