import { sayPhrase } from './texts.ts';

/** They write no blanks between words. */
const BLANKLESS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;
/** Signs that people write or leave out. */
const ARABIC_VOWELS = /[\u064b-\u0652]/g;
/** "And", "the", "in" and "for" are written together with the next word. */
const ARABIC_START = '[وف]?(?:[بكل]?ال|لل|[بكل])?';
/** What follows must be no letter, so the fewest are all that the word has. */
const ENDING = String.raw`\S{0,3}?`;
/** A pattern that fits nowhere. */
const NOTHING = '(?!)';
/** Letters that don't fall apart into a plain one and a mark. */
const PLAIN: Readonly<Record<string, string>> = {
  ı: 'i',
  ł: 'l',
  đ: 'd',
  ø: 'o',
  ß: 'ss',
  '’': "'",
  ' ': String.raw`\s+`,
};

/** A letter also as people write it who leave out its marks, but not the other way round: "schon" isn't "schön". */
function letterPattern(letter: string): string {
  if (letter === '*') return ENDING;
  const exact = letter.replace(/[$()+.?[\\\]^{|}]/, String.raw`\$&`);
  const plain = PLAIN[letter] ?? letter.normalize('NFD').replaceAll(/\p{M}/gu, '');
  return !plain || plain === letter || BLANKLESS.test(letter) ? exact : `(?:${exact}|${plain})`;
}

const patternOf = (word: string): string =>
  (/\p{Script=Arabic}/u.test(word) ? ARABIC_START : '') +
  word.replace(/^\*\s*/, '').replaceAll(/./gu, (letter) => letterPattern(letter));

export const wordsIn = (list: string): string[] => list.split(/\s*[,،、，]\s*/).filter(Boolean);

interface Meaning {
  /** A word in several lists means all of them. */
  english: string;
  /** It denies or places what stands before it, as in Turkish and Japanese. */
  isAfter: boolean;
}

/** A pattern with a group for each word, and what they mean. */
function readLists(lists: readonly string[]) {
  const words = new Map<string, string[]>();
  for (const list of lists) {
    const translated = sayPhrase(list);
    if (translated === list) continue;
    for (const word of wordsIn(translated.toLowerCase()))
      words.set(word, [...(words.get(word) ?? []), wordsIn(list)[0]!]);
  }
  const found = [...words].toSorted(([one], [other]) => other.length - one.length);
  const [blankless, apart] = [true, false].map((is) => found.filter(([word]) => BLANKLESS.test(word) === is));
  const anyOf = (some: typeof found) => some.map(([word]) => `(${patternOf(word)})`).join('|') || NOTHING;
  return {
    words: new RegExp(String.raw`(?<![\p{L}\p{M}])(?:${anyOf(apart!)})(?![\p{L}\p{M}])|${anyOf(blankless!)}`, 'gu'),
    meanings: [...apart!, ...blankless!].map(([word, meant]): Meaning => ({
      english: meant.join(' '),
      isAfter: word.startsWith('*'),
    })),
  };
}

/** By the translated lists. */
const known = new Map<string, ReturnType<typeof readLists>>();

function knownWords(lists: readonly string[]) {
  const name = lists.map((list) => sayPhrase(list)).join('\n');
  const read = known.get(name) ?? readLists(lists);
  known.set(name, read);
  return read;
}

/**
 * People describe voices, moods and noises in their own language, and code looks for English words. Each list is a text
 * to translate: the first word of the English one is what all words of its translation mean. Gives the text in such
 * English; `asWritten` puts a part of it back into the words of its author.
 */
export function inEnglish(text: string, lists: readonly string[]) {
  const { words, meanings } = knownWords(lists);
  if (meanings.length === 0) return { english: text, asWritten: (part: string) => part };
  const plain = text.normalize('NFC').replaceAll(ARABIC_VOWELS, '').replaceAll('İ', 'i');
  const written = new Map<string, string>();
  const pieces: string[] = [];
  let from = 0;
  let last = 0;
  for (const { 0: found, index, ...groups } of plain.toLowerCase().matchAll(words)) {
    const own = plain.slice(index, index + found.length);
    const { english, isAfter } = meanings.find((_, at) => groups[at + 1] !== undefined)!;
    if (!written.has(english)) written.set(english, own);
    pieces.push(plain.slice(from, index));
    last = isAfter ? last : pieces.length;
    pieces.splice(last, 0, isAfter || BLANKLESS.test(found) ? ` ${english} ` : english);
    from = index + found.length;
  }
  const back = [...written].toSorted(([one], [other]) => other.length - one.length);
  const asWritten = (part: string) =>
    back.reduce(
      (rest, [english, own]) => rest.replaceAll(new RegExp(String.raw`(?<!\p{L})${english}(?!\p{L})`, 'gu'), own),
      part,
    );
  return { english: pieces.join('') + plain.slice(from), asWritten };
}
