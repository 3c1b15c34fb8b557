import { valueOf } from './figures.ts';
import type { Rule } from './table.ts';

/** How a language says what is written alike in Japanese, Chinese and Korean. */
interface Saying {
  date: (year: number, month: number, day: number) => string;
  /** Without its year. */
  day: (month: number, day: number) => string;
  time: (hour: number, minute: number) => string;
  fraction: (part: number, whole: number) => string;
  to: string;
}

/** Several letters in the place of one, such as ㎡ and ㈱, and numbers in rings. */
const PRESSED = /[℃℉№¼-¾⅐-⅞①-⑳㈀-㏿]/gu;
const ROMAN = /[Ⅰ-Ⅻⅰ-ⅻ]/g;

const DATE = /(?<![\d./-])(\d{4})([-./／])\s?(\d{1,2})\2\s?(\d{1,2})(?:\.(?=\s?\S))?(?![\d/-]|\.\d)/g;
const TIME = /(?<![\d:.])([01]?\d|2[0-4])[:：]([0-5]\d)(?![\d:])/g;
const PARTED = /(?<![\d./-])(\d{1,2})[/⁄／](\d{1,2})(?![\d/-]|\.\d)/g;
/** What may stand between two numbers of a range: what the first one counts, and the sign of money of the second. */
const RANGE = /(?<=\d\s?[^\s\d.,、。，~～〜∼]{0,3})\s?[~～〜∼]\s?(?=[^\s\d.,、。，]{0,2}\s?\d)/gu;

/** A hyphen also parts results, house numbers and the names of models: those don't rise, or count nothing. */
const HYPHEN =
  /(?<![\d.,-])([1-9]\d{0,3}(?:,\d{3})*(?:\.\d+)?)([年月日点點時时分元円万萬]?)\s?[-–—]\s?(?=(\d{1,4}(?:,\d{3})*(?:\.\d+)?)\s?[\p{Script=Han}\p{Script=Katakana}\p{Sc}만억%％°a-z])/gu;

export const eastAsian = ({ date, day, time, fraction, to }: Saying): Rule[] => [
  [PRESSED, (sign) => sign!.normalize('NFKC')],
  [ROMAN, (sign) => String((sign!.charCodeAt(0) & 0xf) + 1)],
  [
    DATE,
    (found, year, _, month, last) =>
      Number(month) <= 12 && Number(last) <= 31 ? date(Number(year), Number(month), Number(last)) : found!,
  ],
  [TIME, (_, hour, minute) => time(Number(hour), Number(minute))],
  [
    PARTED,
    (found, one, other) => {
      const [first, second] = [Number(one), Number(other)];
      // Few write one of a month's first days so, but many write a third.
      if (first > 0 && first < second && (second <= 10 || first > 12)) return fraction(first, second);
      return first >= 1 && first <= 12 && second >= 1 && second <= 31 ? day(first, second) : found!;
    },
  ],
  [RANGE, to],
  [
    HYPHEN,
    (found, one, counted, other) => (counted || valueOf(one!) < valueOf(other!) ? one! + counted! + to : found!),
  ],
];

/** Between two things a pause, as in A/B; in an address its name. Latin words on both sides have theirs already. */
export const slashes = (pause: string, name: string): readonly Rule[] => [
  [/(?<=[^\s!-/:-~])\s?[/／]\s?(?=[^\s!-/:-~])/g, pause],
  [/(?<![A-Za-z])[/／]|[/／](?![A-Za-z])/g, name],
];
