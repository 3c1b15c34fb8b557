import { asPattern, BLANKLESS, wordsIn } from '#shared/utils/listed-words.ts';
import { everyLanguage, textsInUse, type Texts } from './texts.ts';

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

/** The same for all ways to write a word. */
const bare = (text: string): string =>
  text
    .normalize('NFD')
    .replaceAll(/\p{M}/gu, '')
    .replaceAll(/[ıłđøß]/g, (letter) => PLAIN[letter]!)
    .replaceAll('’', "'")
    .replaceAll(/\s+/g, ' ');

interface Meaning {
  word: string;
  /** A text without this doesn't have the word either. */
  start: string;
  /** A word in several lists means all of them. */
  english: string;
  /** It denies or places what stands before it, as in Turkish and Japanese. */
  isAfter: boolean;
}

const lettersIn = ({ word }: Meaning) => word.length - (word.endsWith('*') ? 1 : 0);

/** A word that another list has with a star means that as well: "bambina" is a girl, "bambin*" a child. */
function alsoWithStar(word: string, words: ReadonlyMap<string, string>): string | undefined {
  const more = words.get(`${word}*`) ?? words.get(`${word.slice(0, -1)}*`);
  return more === words.get(word) ? undefined : more;
}

/** The longest words first, and of those whole ones. */
function readLists(lists: readonly string[], texts: Texts): readonly Meaning[] {
  const words = new Map<string, string>();
  for (const list of lists) {
    const [english = ''] = wordsIn(list);
    for (const word of wordsIn((texts[list] ?? '').toLowerCase())) {
      const before = words.get(word);
      words.set(word, before ? `${before} ${english}` : english);
    }
  }
  return [...words]
    .map(([word, english]) => {
      const [start = ''] = bare(word)
        .replace(/^\*\s*/, '')
        .split('*');
      const more = word.endsWith('*') ? undefined : alsoWithStar(word, words);
      return { word, start, english: more ? `${english} ${more}` : english, isAfter: word.startsWith('*') };
    })
    .toSorted((one, other) => lettersIn(other) - lettersIn(one) || one.word.length - other.word.length);
}

const known = new WeakMap<readonly string[], WeakMap<Texts, readonly Meaning[]>>();

function vocabularyOf(lists: readonly string[], texts: Texts): readonly Meaning[] {
  const ofLists = known.get(lists) ?? new WeakMap<Texts, readonly Meaning[]>();
  known.set(lists, ofLists);
  const vocabulary = ofLists.get(texts) ?? readLists(lists, texts);
  ofLists.set(texts, vocabulary);
  return vocabulary;
}

/**
 * A pattern with a group for each word that the text may have, and what they mean. One for all words of a language would
 * hold up everything else while it is made.
 */
function wordsFor(text: string, lists: readonly string[], texts: Texts) {
  const plain = bare(text);
  const found = vocabularyOf(lists, texts).filter(({ start }) => plain.includes(start));
  const [blankless, apart] = [true, false].map((is) => found.filter(({ word }) => BLANKLESS.test(word) === is));
  const anyOf = (some: readonly Meaning[]) => some.map(({ word }) => `(${patternOf(word)})`).join('|') || NOTHING;
  return {
    words: new RegExp(String.raw`(?<![\p{L}\p{M}])(?:${anyOf(apart!)})(?![\p{L}\p{M}])|${anyOf(blankless!)}`, 'gu'),
    meanings: [...apart!, ...blankless!],
  };
}

/** All words that anything here understands: they tell in which language somebody writes. */
const allLists: string[] = [];
let learnt: Promise<readonly Texts[]> | undefined;

async function learn() {
  const all: Texts[] = [];
  for await (const texts of everyLanguage()) {
    vocabularyOf(allLists, texts);
    all.push(texts);
  }
  return all;
}

let english: Texts | undefined;
/** English words that describe nothing, and so stand in no list. */
const ENGLISH_FILLERS = /\b(?:an|as|at|for|from|in|is|its?|like|on|that|there|this|to|who|whose)\b/gu;

const countWords = (text: string) => text.match(/[\p{L}\p{M}]+/gu)?.length ?? 0;

/**
 * The language in use and English, unless another one knows more of the words: what was written and stored in that
 * language goes on meaning the same.
 */
async function languageOf(text: string): Promise<Texts> {
  const own = textsInUse();
  const count = (texts: Texts) => countWords((text.match(wordsFor(text, allLists, texts).words) ?? []).join(' '));
  english ??= Object.fromEntries(allLists.map((list) => [list, list]));
  let best = own;
  let most = count(own) + count(english) + (text.match(ENGLISH_FILLERS)?.length ?? 0);
  // Nothing is left that another language could know.
  if (!BLANKLESS.test(text) && most >= countWords(text)) return own;
  for (const texts of await (learnt ??= learn())) {
    const found = count(texts);
    if (found > most) [best, most] = [texts, found];
  }
  return best;
}

/** A stretch of the text, with its English. */
interface Piece {
  english: string;
  from: number;
  to: number;
}

const SIGN = String.raw`[\p{L}\p{M}\p{N}]`;

/** What stands in the text for a part of its English: whole words, also where no blanks divide them. */
function writtenFor(part: string, text: string, pieces: readonly Piece[]): string | undefined {
  const sought = asPattern(part)
    .replaceAll('*', String.raw`\*`)
    .replaceAll(/\s+/g, String.raw`[^\p{L}\p{M}\p{N}]+`);
  const english = pieces.map((piece) => piece.english).join('');
  const found = new RegExp(`(?<!${SIGN})${sought}(?!${SIGN})`, 'iu').exec(english);
  if (!found) return undefined;
  let [from, to] = [text.length, 0];
  let start = found.index;
  let end = start + found[0].length;
  for (const piece of pieces) {
    const { length } = piece.english;
    if (start < length && end > 0) {
      const isOwn = piece.english === text.slice(piece.from, piece.to);
      from = Math.min(from, piece.from + (isOwn ? Math.max(0, start) : 0));
      to = Math.max(to, isOwn ? piece.from + Math.min(end, length) : piece.to);
    }
    start -= length;
    end -= length;
  }
  if (!BLANKLESS.test(text)) return text.slice(from, to);
  const words = new Intl.Segmenter(undefined, { granularity: 'word' }).segment(text);
  const last = words.containing(to - 1)!;
  return text.slice(words.containing(from)!.index, last.index + last.segment.length);
}

/**
 * People describe voices, moods and noises in their own language, and code looks for English words. Each list is a text
 * to translate: the first word of the English one is what all words of its translation mean. Gives the text in such
 * English; `asWritten` gives back what its author wrote for a part of it.
 */
async function inEnglish(text: string, lists: readonly string[]) {
  const plain = text.normalize('NFC').replaceAll(ARABIC_VOWELS, '').replaceAll('İ', 'i');
  const lower = plain.toLowerCase();
  const { words, meanings } = wordsFor(lower, lists, await languageOf(lower));
  const pieces: Piece[] = [];
  let from = 0;
  let last = 0;
  for (const { 0: found, index, ...groups } of lower.matchAll(words)) {
    const { english, isAfter } = meanings.find((_, at) => groups[at + 1] !== undefined)!;
    const to = index + found.length;
    pieces.push({ english: plain.slice(from, index), from, to: index });
    last = isAfter ? last : pieces.length;
    pieces.splice(last, 0, { english: isAfter || BLANKLESS.test(found) ? ` ${english} ` : english, from: index, to });
    from = to;
    // "Chuchote-le" is two words in English.
    if (plain[to] === '-') pieces.push({ english: ' ', from: to, to: ++from });
  }
  if (pieces.length === 0) return { english: plain, asWritten: (part: string) => part };
  pieces.push({ english: plain.slice(from), from, to: plain.length });
  const asWritten = (part: string): string => {
    const written = writtenFor(part, plain, pieces);
    // Something between its words may have been left out.
    return written ?? (part.includes(' ') ? part.split(' ').map(asWritten).join(' ') : part);
  };
  return { english: pieces.map((piece) => piece.english).join(''), asWritten };
}

/** The same for texts of one kind. */
export function englishFrom(lists: readonly string[]) {
  allLists.push(...lists);
  return (text: string) => inEnglish(text, lists);
}
