import type { Rule } from './table.ts';

const DIGITS = '零一二三四五六七八九';
const UNITS: readonly (readonly [size: number, name: string])[] = [
  [1e12, '万亿'],
  [1e8, '亿'],
  [1e4, '万'],
  [1000, '千'],
  [100, '百'],
  [10, '十'],
];
const LONGEST = 16;

/** As a year, a fraction or a code is read. */
export const eachDigit = (number: string): string => number.replaceAll(/\d/g, (digit) => DIGITS[Number(digit)]!);

function numeral(number: number): string {
  const [size, name] = UNITS.find(([least]) => number >= least) ?? [];
  if (!size) return DIGITS[number]!;
  const rest = number % size;
  const gap = rest < size / 10 ? '零' : '';
  return numeral(Math.floor(number / size)) + name! + (rest ? gap + numeral(rest) : '');
}

/** Thousands of thousands have names of their own. */
function inWords(digits: string): string {
  // Nobody counts with a zero in front.
  if (/^0./.test(digits) || digits.length > LONGEST) return eachDigit(digits);
  return numeral(Number(digits))
    .replace(/^一(?=十)/, '')
    .replaceAll(/(?<!十)二(?=[千万亿])/g, '两');
}

/** The synthesizer knows two figures. Those of models, such as A380, count nothing. */
export const chineseNumbers: Rule = [
  /(?<![A-Za-z\d.-])(\d{3,}|\d+(?=\.\d))(?:\.(\d+))?(?![\d.]*\d)/g,
  (_, whole, rest) => inWords(whole!) + (rest ? `点${eachDigit(rest)}` : ''),
];
