import type { Word } from './japanese-words.ts';

const NUMERALS = '〇一二三四五六七八九';
const UNITS = ['', '十', '百', '千'];
const GROUPS = ['', '万', '億', '兆'];
const FIGURES = /(?<![\d.])(\d{1,3}(?:,\d{3})+|\d+)(?:\.(\d+))?/g;

/** As a code is read. */
export const eachDigit = (digits: string) => Array.from(digits, (digit) => NUMERALS[Number(digit)]).join('');

/** Up to four digits. The one before ten, a hundred and a thousand isn't said, but for thousands of a larger unit. */
function group(digits: string, unit: string) {
  const said = Array.from(digits, (digit, at) => {
    const place = digits.length - 1 - at;
    if (digit === '0') return '';
    const isSilent = digit === '1' && place > 0 && !(place === 3 && unit);
    return (isSilent ? '' : NUMERALS[Number(digit)]!) + UNITS[place]!;
  }).join('');
  return said && said + unit;
}

function numeral(whole: string) {
  // Nobody counts with a zero in front: that is a telephone number or a code.
  if (whole.length > GROUPS.length * UNITS.length || /^0./.test(whole)) return eachDigit(whole);
  const groups = whole.match(/\d{1,4}(?=(?:\d{4})*$)/g) ?? [];
  return groups.map((digits, at) => group(digits, GROUPS[groups.length - 1 - at]!)).join('') || 'ゼロ';
}

/** Numbers as a Japanese text writes them in words, which is how a dictionary knows them and what is counted. */
export const inNumerals = (text: string): string =>
  text.replaceAll(
    FIGURES,
    (_, whole: string, rest?: string) => numeral(whole.replaceAll(',', '')) + (rest ? `点${eachDigit(rest)}` : ''),
  );

const isNumber = ({ written, kinds }: Word) =>
  kinds[1] === '数' && /^[〇一二三四五六七八九十百千万億兆何]$/.test(written);
const isCounter = ({ kinds }: Word) => kinds[2] === '助数詞';

/** A number ends shorter before some sounds. */
const SHORT: Readonly<Record<string, string>> = { 一: 'イッ', 六: 'ロッ', 八: 'ハッ', 十: 'ジュッ', 百: 'ヒャッ' };
const SHORTENING: readonly (readonly [next: RegExp, numbers: string])[] = [
  [/^[カキクケコハヒフヘホ]/, '一六八十百'],
  [/^[サシスセソタチツテト]/, '一八十'],
];
/** After a number that ends in n these begin softly. */
const SOFT = /^[本匹杯百票階軒千足]/;
/** Before these, some numbers have an older name. */
const OLD_NAMES: readonly (readonly [next: RegExp, names: Readonly<Record<string, string>>])[] = [
  [/^時/, { 四: 'ヨ', 七: 'シチ', 九: 'ク' }],
  [/^[年人円]/, { 四: 'ヨ' }],
];
const PEOPLE: Readonly<Record<string, string>> = { 一: 'ヒトリ', 二: 'フタリ' };
const DAYS: Readonly<Record<string, string>> = {
  二: 'フツカ',
  三: 'ミッカ',
  四: 'ヨッカ',
  五: 'イツカ',
  六: 'ムイカ',
  七: 'ナノカ',
  八: 'ヨーカ',
  九: 'ココノカ',
  十: 'トーカ',
  十四: 'ジューヨッカ',
  二十: 'ハツカ',
  二十四: 'ニジューヨッカ',
};

const later = (kana: string, steps: number) => String.fromCharCode(kana.charCodeAt(0) + steps) + kana.slice(1);

/** The end of a number and what follows it, as they sound together. */
function meet(last: Word, next: Word): [string, string] {
  const [number, sound] = [last.sound ?? '', next.sound ?? ''];
  const name = OLD_NAMES.find(([first]) => first.test(next.written))?.[1][last.written];
  if (name) return [name, sound];
  if (next.written.startsWith('平方')) return [number, sound];
  // Foreign measures keep their sound and that of most numbers.
  const isForeign = !/\p{Script=Han}/u.test(next.written);
  const isShort = SHORTENING.some(([first, numbers]) => first.test(sound) && numbers.includes(last.written));
  const isBreathed = /^[ハヒフヘホ]/.test(sound) && !isForeign;
  // In the order of the characters, は is followed by ば and ぱ, か by が.
  if (isShort && (!isForeign || last.written === '十'))
    return [SHORT[last.written]!, isBreathed ? later(sound, 2) : sound];
  if ('三何'.includes(last.written) && SOFT.test(next.written)) return [number, later(sound, 1)];
  if ('千万'.includes(last.written) && isBreathed && SOFT.test(next.written)) return [number, later(sound, 1)];
  if (isBreathed && ('三何'.includes(last.written) || (last.written === '四' && next.written.startsWith('分'))))
    return [number, later(sound, 2)];
  return [number, sound];
}

function countedWhole(number: string, counter: Word, before: Word | undefined) {
  const { written, sound = '' } = counter;
  if (written === '人') return PEOPLE[number];
  if (!written.startsWith('日')) return undefined;
  const day = number === '一' && before?.written.endsWith('月') ? 'ツイタチ' : DAYS[number];
  return day && day + sound.slice('ニチ'.length);
}

/** Puts numbers together with what they count, as one word each that sounds as it is spoken. */
export function joinNumbers(words: readonly Word[]): Word[] {
  const joined: Word[] = [];
  for (let at = 0; at < words.length;) {
    let end = at;
    while (end < words.length && isNumber(words[end]!)) end++;
    const parts = words.slice(at, end);
    if (parts.length === 0) {
      joined.push(words[at++]!);
      continue;
    }
    const number = parts.map(({ written }) => written).join('');
    const counter = words[at + parts.length];
    const isCounted = counter !== undefined && isCounter(counter);
    const before = joined.at(-1);
    at += parts.length;
    if (isCounted) {
      parts.push(counter);
      at++;
    }
    const sounds = parts.map(({ sound = '' }) => sound);
    for (const [i, next] of parts.entries()) {
      const last = parts[i - 1];
      if (last && (isCounter(next) || /[百千兆]/.test(next.written)))
        [sounds[i - 1], sounds[i]] = meet({ ...last, sound: sounds[i - 1] }, next);
    }
    joined.push({
      written: number + (isCounted ? counter.written : ''),
      sound: (isCounted && countedWhole(number, counter, before)) || sounds.join(''),
      kinds: ['名詞', '数'],
    });
  }
  return joined;
}
