import { fromRoman } from '#shared/utils/from-roman.ts';
import { cutOrdinal, endingBy, type Endings } from './ordinals.ts';
import { ROMAN } from './roman.ts';
import type { Rule } from './table.ts';

/** What Russian and Ukrainian numbers have in common. */

/** What is no part of a longer word or number. */
export const wholeWord = (pattern: string): RegExp =>
  new RegExp(String.raw`(?<![\p{L}\d.,])${pattern}(?![\p{L}\d])`, 'gu');

export const numberOf = (written: string | undefined): number | undefined =>
  written ? fromRoman(written) || Number(written) : undefined;

/** Roman figures behind a name or one of these nouns: "Глава XIX", "Том II и III". */
export const numberedBehind = (
  nouns: string,
  and: string,
  say: (noun: string, number: number, joint: string | undefined, other: number) => string,
): Rule => [
  wholeWord(String.raw`(\p{Lu}\p{Script=Cyrillic}+|${nouns})\s(${ROMAN})(?:([–-]|\s(?:${and})\s)(${ROMAN}))?`),
  (_, noun, roman, joint, other) => `${noun} ${say(noun!, fromRoman(roman!), joint, fromRoman(other ?? ''))}`,
];

/** Only behind a decimal: behind a whole number this letter means "with". */
export const ABBREVIATED_SECONDS: Rule = [/(?<=\d,\d{1,9})\s?с(?!\p{L})/gu, ' сек'];

/** An ordinal with its ending, or as a man has it. `third`: the only one with soft endings, and these. */
export const ordinalSayer =
  (words: ReadonlyMap<number, string>, [third, soft]: [string, Readonly<Record<string, string>>], thousand: string) =>
  (number: number, ending = ''): string => {
    const found = cutOrdinal(number, words);
    if (!found) return String(number);
    const { rest, word } = found;
    const said = ending ? word.slice(0, -2) + ((word === third && soft[ending]) || ending) : word;
    if (rest === 0) return said;
    // Of a year nobody says "one thousand".
    return `${rest >= 1000 && rest < 2000 ? `${thousand} ${rest % 1000 || ''}` : rest} ${said}`;
  };

/** Two ordinals of one noun, as "XIX–XX" or "I и II" have them. A hyphen would be heard. */
export const joined = (one: string, joint: string, other: string): string =>
  `${one} ${joint.trim().replace(/[-—]/, '–')} ${other}`;

/** One and two, also at the end of a larger number, as the noun behind them has it: "21 главу", "2 книги". */
export const counter =
  (one: Endings, two: Endings) =>
  (number: string, noun: string): string => {
    if (!/(?<!1)[12]$/.test(number)) return number;
    const last = endingBy(number.endsWith('1') ? one : two, noun);
    if (!last) return number;
    return number.length > 1 ? `${number.slice(0, -1)}0 ${last}` : last;
  };

interface Fractions {
  counted: ReturnType<typeof counter>;
  /** Any woman's noun, once and twice. */
  noun: [one: string, two: string];
  whole: [one: string, many: string];
  /** Tenths, hundredths and thousandths without their endings, then these. */
  parts: readonly string[];
  endings: [one: string, many: string];
}

/** "2,5" has two wholes and five tenths. */
export const decimalSayer =
  ({ counted, noun, whole: wholes, parts, endings }: Fractions) =>
  (whole: string, rest: string): string => {
    const formOf = (number: string) => (/(?<!1)1$/.test(number) ? 0 : 1);
    const feminine = (number: string) => counted(number, noun[number.endsWith('1') ? 0 : 1]);
    return (
      `${feminine(whole)} ${wholes[formOf(whole)]} ` +
      `${feminine(String(Number(rest)))} ${parts[rest.length - 1]}${endings[formOf(rest)]}`
    );
  };
