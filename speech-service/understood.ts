import { sayPhrase } from './texts.ts';

/**
 * People describe voices, moods and noises in their own language; the code looks for English words. Each list stands in
 * the translations as any text does: the first word of the English one is what all words of its translation mean.
 */
interface Word {
  meaning: string;
  /** It denies what stands before it, as Turkish and Japanese do. */
  isAfter: boolean;
  pattern: string;
  whole: RegExp;
}

/** They write no blanks between words. */
const BLANKLESS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;
/** Signs that people write or leave out. */
const ARABIC_VOWELS = /[\u064b-\u0652]/g;
/** "And", "the", "in" and "for" are written together with the next word. */
const ARABIC_START = '[وف]?(?:[بكل]?ال|لل|[بكل])?';
const ENDING = String.raw`[\p{L}\p{M}]{0,3}`;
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
function patternOf(letter: string): string {
  if (letter === '*') return ENDING;
  const exact = letter.replace(/[$()+.?[\\\]^{|}/-]/, String.raw`\$&`);
  const plain = PLAIN[letter] ?? letter.normalize('NFD').replaceAll(/\p{M}/gu, '');
  return !plain || plain === letter || BLANKLESS.test(letter) ? exact : `(?:${exact}|${plain})`;
}

function readWord(meaning: string, written: string): Word {
  const isAfter = written.startsWith('*');
  const word = written.replace(/^\*\s*/, '').toLowerCase();
  const [first = '', last = ''] = [word.at(0), word.at(-1)];
  const start = BLANKLESS.test(first) || isAfter ? '' : String.raw`(?<![\p{L}\p{M}])`;
  const joined = /\p{Script=Arabic}/u.test(first) ? ARABIC_START : '';
  const end = BLANKLESS.test(last) ? '' : String.raw`(?![\p{L}\p{M}])`;
  const pattern = start + joined + word.replaceAll(/./gu, patternOf) + end;
  return { meaning, isAfter, pattern, whole: new RegExp(`^(?:${pattern})$`, 'iu') };
}

export const wordsIn = (list: string): string[] => list.split(/\s*[,،、，]\s*/).filter(Boolean);

function readLists(lists: readonly string[]) {
  const words = lists
    .flatMap((list) => {
      const translated = sayPhrase(list);
      return translated === list ? [] : wordsIn(translated).map((word) => ({ meaning: wordsIn(list)[0]!, word }));
    })
    .toSorted((one, other) => other.word.length - one.word.length)
    .map(({ meaning, word }) => readWord(meaning, word));
  return { words, any: new RegExp(words.map(({ pattern }) => pattern).join('|'), 'giu') };
}

/** By the translated lists. */
const known = new Map<string, ReturnType<typeof readLists>>();

function knownWords(lists: readonly string[]) {
  const name = lists.map((list) => sayPhrase(list)).join('\n');
  const read = known.get(name) ?? readLists(lists);
  known.set(name, read);
  return read;
}

/** A text with the words of these lists in English. `asWritten` gives a part of it back in the words of its author. */
export function inEnglish(text: string, lists: readonly string[]) {
  const { words, any } = knownWords(lists);
  if (words.length === 0) return { english: text, asWritten: (part: string) => part };
  const plain = text.normalize('NFC').replaceAll(ARABIC_VOWELS, '').replaceAll('İ', 'i');
  const written = new Map<string, string>();
  const pieces: string[] = [];
  let from = 0;
  let last = 0;
  for (const { 0: found, index } of plain.matchAll(any)) {
    const meant = words.filter(({ whole }) => whole.test(found));
    const english = [...new Set(meant.map(({ meaning }) => meaning))].join(' ');
    if (!written.has(english)) written.set(english, found);
    pieces.push(plain.slice(from, index));
    const at = meant.some(({ isAfter }) => isAfter) ? last : pieces.length;
    pieces.splice(at, 0, BLANKLESS.test(found) || at === last ? ` ${english} ` : english);
    last = at;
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
