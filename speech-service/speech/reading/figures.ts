import type { Table } from './table.ts';

/** Of the digits of other scripts, of which the rest follow. */
const ZEROS = Array.from('٠۰०๐０', (zero) => zero.charCodeAt(0));

export const inFigures = (text: string): string =>
  text.replaceAll(/[٠-٩۰-۹०-९๐-๙０-９]/g, (digit) =>
    String(ZEROS.map((zero) => digit.charCodeAt(0) - zero).find((value) => value >= 0 && value < 10)),
  );

/** Thousands that are parted by blanks. More digits behind them, or nine without a protected blank, are a telephone number. */
const GROUPS = /(?<![\d+.,:/-]|[\d)]\s)[1-9]\d{0,2}(?:[ \u{A0}\u{2009}\u{202F}]\d{3})+(?![\d-]|\s\d)/gu;
const TELEPHONE = /^\d{3} \d{3} \d{3}$/;

/** A hyphen between two of them that count something: any other one parts a telephone number. */
const TO =
  /(?<=(?<![\d+.,:/-]|[\d)]\s)[1-9]\d{0,2}(?:\s\d{3}){1,4})-(?=[1-9]\d{0,2}(?:\s\d{3}){1,4}\s?[%°\p{Sc}\p{L}])/gu;

export const joinGroups = (text: string): string =>
  text
    .replaceAll(TO, '–')
    .replaceAll(GROUPS, (number) => (TELEPHONE.test(number) ? number : number.replaceAll(/\s/g, '')));

/** Whatever parts its thousands and its fraction. */
export const valueOf = (number: string): number =>
  Number(number.replaceAll(/[.,](?=\d{3}(?!\d))/g, '').replace(',', '.'));

const SHORT: Readonly<Record<string, number>> = { k: 1e3, K: 1e3, m: 1e6, M: 1e6, b: 1e9, bn: 1e9, B: 1e9 };
const NUMBER = String.raw`\d+(?:[.,]\d+)*`;
const MANY = Object.keys(SHORT).join('|');
const AMOUNT = String.raw`(?:(${NUMBER})(${MANY})?[–-](?:\k<sign>)?)?(${NUMBER})(${MANY})`;
const PRICE = new RegExp(
  String.raw`(?<=(?<sign>\p{Sc})\s?)${AMOUNT}(?![\p{L}\p{N}])|(?<![\p{L}\p{N}.,]|\d[–-])${AMOUNT}(?=\s?\p{Sc})`,
  'gu',
);

/** "$1.5M" in all its figures, which every language reads, and so both numbers of "$5-10M". */
export const pricesInFull = (text: string): string =>
  text.replaceAll(PRICE, (_, _sign, ...found: (string | undefined)[]) => {
    const [from, ofFrom, number = '', many = ''] = found[2] ? found : found.slice(4);
    const inFull = (part: string, size = '') => String(Math.round(valueOf(part) * (SHORT[size] ?? 1)));
    if (!from) return inFull(number, many);
    return `${inFull(from, ofFrom ?? (valueOf(from) < valueOf(number) ? many : ''))}–${inFull(number, many)}`;
  });

/** Also as keyboards have it, where no letter makes it a name such as VT1*0. */
const TIMES = /(?<=\d)(?:\s?×\s?|(?<=(?<![\p{Lu}\p{Ll}\d.,])[\d.,]{1,12})(\s?)[*＊]\1)(?=\d)/gu;

export const timesReader =
  ({ times }: Table) =>
  (text: string): string =>
    times ? text.replaceAll(TIMES, times) : text;

/** What parts a number from its fraction. */
export const decimalOf = (code: string) =>
  new Intl.NumberFormat(code, { numberingSystem: 'latn' }).format(0.5).charAt(1);
