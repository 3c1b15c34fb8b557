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

/** What parts a number from its fraction. */
export const decimalOf = (code: string) =>
  new Intl.NumberFormat(code, { numberingSystem: 'latn' }).format(0.5).charAt(1);
