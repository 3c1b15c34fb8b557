/** Of the digits of other scripts, of which the rest follow. */
const ZEROS = Array.from('٠۰०๐０', (zero) => zero.charCodeAt(0));

export const inFigures = (text: string): string =>
  text.replaceAll(/[٠-٩۰-۹०-९๐-๙０-９]/g, (digit) =>
    String(ZEROS.map((zero) => digit.charCodeAt(0) - zero).find((value) => value >= 0 && value < 10)),
  );

/** Thousands that are parted by blanks. More digits behind them, or nine without a protected blank, are a telephone number. */
const GROUPS = /(?<![\d+.,:/-]|[\d)]\s)[1-9]\d{0,2}(?:[ \u{A0}\u{2009}\u{202F}]\d{3})+(?![\d-]|\s\d)/gu;
const TELEPHONE = /^\d{3} \d{3} \d{3}$/;

export const joinGroups = (text: string): string =>
  text.replaceAll(GROUPS, (number) => (TELEPHONE.test(number) ? number : number.replaceAll(/\s/g, '')));

const SHORT: Readonly<Record<string, number>> = { k: 1e3, K: 1e3, m: 1e6, M: 1e6, bn: 1e9, B: 1e9 };
const AMOUNT = String.raw`(\d+(?:[.,]\d+)*)(k|K|m|M|bn|B)`;
const PRICE = new RegExp(
  String.raw`(?<=\p{Sc}\s?)${AMOUNT}(?![\p{L}\p{N}])|(?<![\p{L}\p{N}.,])${AMOUNT}(?=\s?\p{Sc})`,
  'gu',
);

/** "$1.5M" in all its figures, which every language reads. */
export const pricesInFull = (text: string): string =>
  text.replaceAll(PRICE, (_, before?: string, ofBefore?: string, after?: string, ofAfter?: string) => {
    const number = (before ?? after)!.replaceAll(/[.,](?=\d{3}(?!\d))/g, '').replace(',', '.');
    return String(Math.round(Number(number) * SHORT[(ofBefore ?? ofAfter)!]!));
  });

/** What parts a number from its fraction. */
export const decimalOf = (code: string) =>
  new Intl.NumberFormat(code, { numberingSystem: 'latn' }).format(0.5).charAt(1);
