import { SPOKEN } from './thai-words.ts';

/** What a letter says before a vowel, what it says at the end of a syllable, and which tones it stands for. */
const LETTERS: readonly (readonly [letters: string, first: string, last: string, kind: Kind])[] = [
  ['ก', 'k', 'k', 'middle'],
  ['ขฃ', 'k_h', 'k', 'high'],
  ['คฅฆ', 'k_h', 'k', 'low'],
  ['ง', 'N', 'N', 'low'],
  ['จ', 'tS;', 't', 'middle'],
  ['ฉ', 'tS;h', '', 'high'],
  ['ชฌ', 'tS;h', 't', 'low'],
  ['ซ', 's', 't', 'low'],
  ['ศษส', 's', 't', 'high'],
  ['ญ', 'j', 'n', 'low'],
  ['ย', 'j', 'j', 'low'],
  ['ฎด', 'd', 't', 'middle'],
  ['ฏต', 't', 't', 'middle'],
  ['ฐถ', 't_h', 't', 'high'],
  ['ฑฒทธ', 't_h', 't', 'low'],
  ['ณน', 'n', 'n', 'low'],
  ['บ', 'b', 'p', 'middle'],
  ['ป', 'p', 'p', 'middle'],
  ['ผ', 'p_h', '', 'high'],
  ['พภ', 'p_h', 'p', 'low'],
  ['ฝ', 'f', '', 'high'],
  ['ฟ', 'f', 'p', 'low'],
  ['ม', 'm', 'm', 'low'],
  ['ร', '*', 'n', 'low'],
  ['ลฬ', 'l', 'n', 'low'],
  ['ว', 'w', 'w', 'low'],
  ['ห', 'h', '', 'high'],
  ['ฮ', 'h', '', 'low'],
  ['อ', '?', '', 'middle'],
];
type Kind = 'low' | 'middle' | 'high';

const letters = new Map(
  LETTERS.flatMap(([same, first, last, kind]) =>
    Array.from(same, (letter) => [letter, { first, last, kind }] as const),
  ),
);

/** The tones as the synthesizer numbers them. */
const [RISING, LOW, MID, HIGH, FALLING] = ['1', '2', '3', '4', '5'];
const MARKED: Readonly<Record<string, Readonly<Record<Kind, string>>>> = {
  '่': { low: FALLING, middle: LOW, high: LOW },
  '้': { low: HIGH, middle: FALLING, high: FALLING },
  '๊': { low: HIGH, middle: HIGH, high: HIGH },
  '๋': { low: RISING, middle: RISING, high: RISING },
};

/**
 * How vowels are written: what stands before the first consonants, what behind them, with T for the mark of the tone, the
 * sound, and whether a last consonant follows. What is more certain comes first.
 */
const VOWELS: readonly (readonly [before: string, behind: string, sound: string, last: 'none' | 'any' | 'one'])[] = [
  ['เ', 'ีTยะ', 'ia', 'none'],
  ['เ', 'ีTย', 'ia', 'any'],
  ['เ', 'ืTอ', 'ya', 'any'],
  ['', 'ัTวะ', 'ua', 'none'],
  ['', 'ัTว', 'ua', 'none'],
  ['', 'Tว', 'ua', 'one'],
  ['เ', 'Tาะ', 'O', 'none'],
  ['เ', 'Tา', 'aw', 'none'],
  ['เ', 'Tอะ', '@', 'none'],
  ['เ', 'Tอ', '@:', 'any'],
  ['เ', 'ิT', '@:', 'one'],
  ['เ', 'Tย', '@:j', 'none'],
  ['เ', '็', 'e', 'one'],
  ['เ', 'Tะ', 'e', 'none'],
  ['เ', 'T', 'e:', 'any'],
  ['แ', '็', 'E', 'one'],
  ['แ', 'Tะ', 'E', 'none'],
  ['แ', 'T', 'E:', 'any'],
  ['โ', 'Tะ', 'o', 'none'],
  ['โ', 'T', 'o:', 'any'],
  ['ไ', 'Tย', 'aj', 'none'],
  ['ไ', 'T', 'aj', 'none'],
  ['ใ', 'T', 'aj', 'none'],
  ['', '็Tอ', 'O', 'one'],
  ['', 'Tอ', 'O:', 'any'],
  ['', 'Tำ', 'am', 'none'],
  ['', 'ัT', 'a', 'one'],
  ['', 'Tา', 'a:', 'any'],
  ['', 'Tะ', 'a', 'none'],
  ['', 'ิT', 'i', 'any'],
  ['', 'ีT', 'i:', 'any'],
  ['', 'ึT', 'y', 'any'],
  ['', 'ืTอ', 'y:', 'none'],
  ['', 'ืT', 'y:', 'one'],
  ['', 'ุT', 'u', 'any'],
  ['', 'ูT', 'u:', 'any'],
  ['', 'Tรร', 'a', 'one'],
  ['', 'Tรร', 'an', 'none'],
  ['', 'T', 'o', 'one'],
];
const shapes = VOWELS.flatMap(([before, behind, sound, last]) =>
  [1, 2].flatMap((count) =>
    (last === 'any' ? [true, false] : [last === 'one']).map((closes) => ({
      pattern: new RegExp(
        `${before}([ก-ฮ]{${count}})${behind.replace('T', '([่-๋]?)')}${closes ? '([กขคฆงจชซญฎฏฐฑฒณดตถทธนบปพฟภมยรลวศษสฬ])' : ''}`,
        'y',
      ),
      sound,
      hasMark: behind.includes('T'),
      isUnwritten: behind === 'T' && before === '',
    })),
  ),
);

/** Spoken as one. */
const CLUSTER = /^(?:[กขคตทปพบฟด]ร|[กขคปผพบฟ]ล|[กขค]ว)$/;
/** Their second letter isn't heard. */
const SILENT_SECOND = /^[สศซ]ร$/;
const SONOROUS = /[งญณนมยรลวฬ]/;

interface Reading {
  sounds: string;
  /** The more has to be guessed, the less likely it is. */
  doubt: number;
}

interface First {
  sounds: string;
  kind: Kind;
  doubt: number;
}

const letter = (sign: string) => letters.get(sign)!;

/** A consonant without any vowel is a short syllable. */
const shortOf = (sign: string) => `${letter(sign).first}a${letter(sign).kind === 'low' ? HIGH : LOW}`;

/** The consonants before a vowel. Of two that aren't spoken together the first is a short syllable of its own. */
function firstOf(signs: string, hasVowelBefore: boolean): First | undefined {
  const [one = '', two] = signs;
  const { first, kind } = letter(one);
  if (!two) return { sounds: first, kind, doubt: 0 };
  const second = letter(two).first;
  const isSonorous = SONOROUS.test(two);
  if (SILENT_SECOND.test(signs)) return { sounds: 's', kind, doubt: 0 };
  if (one === 'ห' && isSonorous) return { sounds: second, kind, doubt: 0 };
  // Rather here than at the end of the syllable before.
  if (CLUSTER.test(signs)) return { sounds: first + second, kind, doubt: -0.2 };
  const sounds = shortOf(one) + second;
  if (isSonorous && kind !== 'low') return { sounds, kind, doubt: 1 };
  return hasVowelBefore ? { sounds, kind: letter(two).kind, doubt: 3 } : undefined;
}

function toneOf(kind: Kind, mark: string, vowel: string, last: string) {
  if (mark) return MARKED[mark]![kind];
  const isLong = /:|[iyu]a/.test(vowel);
  const isOpen = last ? !/[ktp]/.test(last) : isLong || /[jwmn]$/.test(vowel);
  if (isOpen) return kind === 'high' ? RISING : MID;
  if (kind !== 'low') return LOW;
  return isLong ? FALLING : HIGH;
}

/** Before a sound that goes on, some vowels are short where they have a mark. */
const isShortened = (mark: string, vowel: string, last: string) =>
  /[nmNj]/.test(last) && (vowel === 'e:' ? mark !== '' : mark === '่' && /^[EO]:$/.test(vowel));

function readFrom(word: string, at: number, known: Map<number, Reading | undefined>): Reading | undefined {
  if (at === word.length) return { sounds: '', doubt: 0 };
  if (known.has(at)) return known.get(at);
  let best: Reading | undefined;
  const offer = (sounds: string, doubt: number, end: number) => {
    const rest = readFrom(word, end, known);
    if (rest && (!best || doubt + rest.doubt < best.doubt))
      best = { sounds: sounds + rest.sounds, doubt: doubt + rest.doubt };
  };
  for (const { pattern, sound, hasMark, isUnwritten } of shapes) {
    pattern.lastIndex = at;
    const found = pattern.exec(word);
    if (!found) continue;
    const [whole, signs = '', ...rest] = found;
    const mark = hasMark ? rest.shift()! : '';
    const [final = ''] = rest;
    const first = firstOf(signs, /^[เ-ไ]/.test(whole));
    if (!first) continue;
    const last = final && letter(final).last;
    let vowel = sound;
    if (isUnwritten) {
      if (/[ยว]/.test(final)) continue;
      if (final === 'ร') vowel = 'O:';
    }
    if (sound === 'e:' && final === 'ย') continue;
    if (isShortened(mark, vowel, last)) vowel = vowel.slice(0, -1);
    const tone = toneOf(first.kind, mark, vowel, last);
    offer(first.sounds + vowel + last + tone, 2 + first.doubt + (isUnwritten ? 0.5 : 0), at + whole.length);
  }
  if (letters.has(word[at]!)) offer(shortOf(word[at]!), at + 1 === word.length ? 20 : 4, at + 1);
  known.set(at, best);
  return best;
}

/** What is written for its origin alone, and what is spoken without being written. */
const HABITS: readonly (readonly [written: RegExp, spoken: string])[] = [
  [/(?<=[ก-ฮ])[กตท]ร์/g, ''],
  [/[ก-ฮ][ิุ]?์/g, ''],
  [/(?<=[ัิุู]|เ[ก-ฮ])([กคตทช])ร$/, '$1'],
  [/(?<=า|ั|ิ|เ[ก-ฮ])ต[ิุ]$/, 'ต'],
  [/ทธ$/, 'ท'],
  // Here the first letter only lends its tone.
  [/อย(?=่า|ู่|าก)/g, 'หย'],
  [/^ก็(?!อ)/, 'ก้อ'],
  [/น้ำ/g, 'น้าม'],
  [/ไม้/g, 'ม้าย'],
  [/([กทปศ])ฤ/g, '$1ริ'],
  [/ฤๅ?/g, 'รึ'],
  [/^ทร(?=า|ั|ง)/, 'ซ'],
  [/^บริ/, 'บอริ'],
  [/รรม(?=[ก-ฮ])/g, 'ำมะ'],
  [/วิทย(?=า|ุ)/g, 'วิดทะย'],
  [/รัฐ(?=[ก-ฮ])/g, 'รัดถะ'],
  // A letter alone is read by its name.
  [/^[ก-ฮ]$/, '$&อ'],
];

/** A Thai word as the synthesizer spells its sounds; nothing where it can't be read. */
export function soundsOfWord(word: string): string | undefined {
  const known = SPOKEN.get(word);
  if (known)
    return known
      .split('-')
      .map((part) => soundsOfWord(part) ?? part)
      .join('');
  const spoken = HABITS.reduce((rest, [habit, said]) => rest.replace(habit, said), word);
  return readFrom(spoken, 0, new Map())?.sounds;
}
