import { asPattern, BLANKLESS, wordsIn } from '#shared/utils/listed-words.ts';
import { knownTexts, type Texts } from './texts.ts';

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
  ' ': String.raw`\s+`,
};

/** A letter also as people write it who leave out its marks, but not the other way round: "schon" isn't "schön". */
function letterPattern(letter: string): string {
  if (letter === '*') return ENDING;
  const exact = asPattern(letter);
  const plain = PLAIN[letter] ?? letter.normalize('NFD').replaceAll(/\p{M}/gu, '');
  return !plain || plain === letter || BLANKLESS.test(letter) ? exact : `(?:${exact}|${plain})`;
}

const patternOf = (word: string): string =>
  (/\p{Script=Arabic}/u.test(word) ? ARABIC_START : '') +
  word.replace(/^\*\s*/, '').replaceAll(/./gu, (letter) => letterPattern(letter));

interface Meaning {
  /** A word in several lists means all of them. */
  english: string;
  /** It denies or places what stands before it, as in Turkish and Japanese. */
  isAfter: boolean;
}

/** A pattern with a group for each word, and what they mean. */
function readLists(lists: readonly string[], texts: Texts) {
  const words = new Map<string, string[]>();
  for (const list of lists)
    for (const word of wordsIn((texts[list] ?? '').toLowerCase()))
      words.set(word, [...(words.get(word) ?? []), wordsIn(list)[0]!]);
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

type Vocabulary = ReturnType<typeof readLists>;
const known = new WeakMap<readonly string[], WeakMap<Texts, Vocabulary>>();

function vocabularyOf(lists: readonly string[], texts: Texts): Vocabulary {
  const ofLists = known.get(lists) ?? new WeakMap<Texts, Vocabulary>();
  known.set(lists, ofLists);
  const vocabulary = ofLists.get(texts) ?? readLists(lists, texts);
  ofLists.set(texts, vocabulary);
  return vocabulary;
}

/** All words that anything here understands: they tell in which language somebody writes. */
const allLists: string[] = [];
let english: Texts | undefined;
/** English words that describe nothing, and so stand in no list. */
const ENGLISH_FILLERS = /\b(?:an|as|at|for|from|in|is|its?|like|on|that|there|this|to|who|whose)\b/gu;

/**
 * The language in use and English, unless another one knows more of the words: what was written and stored in that
 * language goes on meaning the same.
 */
function languageOf(text: string): Texts {
  const { own, every } = knownTexts();
  if (every.length === 0) return own;
  const count = (texts: Texts) => text.match(vocabularyOf(allLists, texts).words)?.length ?? 0;
  english ??= Object.fromEntries(allLists.map((list) => [list, list]));
  let best = own;
  let most = count(own) + count(english) + (text.match(ENGLISH_FILLERS)?.length ?? 0);
  // Nothing is left that another language could know.
  if (!BLANKLESS.test(text) && most >= (text.match(/[\p{L}\p{M}]+/gu)?.length ?? 0)) return own;
  for (const texts of every) {
    const found = count(texts);
    if (found > most) [best, most] = [texts, found];
  }
  return best;
}

/**
 * People describe voices, moods and noises in their own language, and code looks for English words. Each list is a text
 * to translate: the first word of the English one is what all words of its translation mean. Gives the text in such
 * English; `asWritten` puts a part of it back into the words of its author.
 */
function inEnglish(text: string, lists: readonly string[]) {
  const plain = text.normalize('NFC').replaceAll(ARABIC_VOWELS, '').replaceAll('İ', 'i');
  const { words, meanings } = vocabularyOf(lists, languageOf(plain.toLowerCase()));
  if (meanings.length === 0) return { english: text, asWritten: (part: string) => part };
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

/** The same for texts of one kind. */
export function englishFrom(lists: readonly string[]) {
  allLists.push(...lists);
  return (text: string) => inEnglish(text, lists);
}
