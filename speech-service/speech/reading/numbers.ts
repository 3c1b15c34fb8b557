/*
 * Rewrites figures and what stands around them, one text to another. `inFigures` has to come
 * first, as the other patterns use `\d`, which knows only the digits 0 to 9; `joinGroups` has to
 * precede `unitReader`, whose numbers contain no blanks. The remaining functions take a table or a
 * language code once and return a reader for any text. A reader whose table lacks the entry it
 * needs returns the text unchanged.
 */
import type { Counted, Table } from './table.ts';
import { anyOf, END, finder } from './words.ts';

/** Of the digits of other scripts, of which the rest follow. */
const ZEROS = Array.from('٠۰०๐０', (zero) => zero.charCodeAt(0));

/**
 * Takes each known zero from the digit's code. Only the zero of its own script leaves a value from
 * 0 to 9, and that is the figure.
 */
export const inFigures = (text: string): string =>
  text.replaceAll(/[٠-٩۰-۹०-९๐-๙０-９]/g, (digit) =>
    String(ZEROS.map((zero) => digit.charCodeAt(0) - zero).find((value) => value >= 0 && value < 10)),
  );

/** Thousands that are parted by blanks. More digits behind them, or nine without a protected blank, are a telephone number. */
const GROUPS = /(?<![\d+.,:/-]|[\d)]\s)[1-9]\d{0,2}(?:[ \u{A0}\u{2009}\u{202F}]\d{3})+(?![\d-]|\s\d)/gu;
const TELEPHONE = /^\d{3} \d{3} \d{3}$/;

export const joinGroups = (text: string): string =>
  text.replaceAll(GROUPS, (number) => (TELEPHONE.test(number) ? number : number.replaceAll(/\s/g, '')));

/**
 * The same sign must stand in both places, so "1.2/2024" is no date. A full stop may follow,
 * unless a digit comes right after it.
 */
const DATE = /(?<![\d./-])(\d{1,2})([./-])(\d{1,2})\2(\d{4})(?![\d/-]|\.\d)/g;
const ISO_DATE = /(?<![\d./-])(\d{4})-(\d\d)-(\d\d)(?![\d/-]|\.\d)/g;

export function dateReader({ date, monthFirst = false }: Table): (text: string) => string {
  if (!date) return (text) => text;
  const read = (found: string, day: string, month: string, year: string) =>
    Number(day) >= 1 && Number(day) <= 31 && Number(month) >= 1 && Number(month) <= 12
      ? date(Number(day), Number(month) - 1, Number(year))
      : found;
  // `monthFirst` is followed only where the first number can be a month: 3/4/2024 is then the
  // fourth of March, but 25/12/2024 is still read with the day first. Dates that begin with the
  // year don't depend on it.
  return (text) =>
    text
      .replaceAll(DATE, (found, one: string, _, other: string, year: string) =>
        monthFirst && Number(one) <= 12 ? read(found, other, one, year) : read(found, one, other, year),
      )
      .replaceAll(ISO_DATE, (found, year: string, month: string, day: string) => read(found, day, month, year));
}

/**
 * Formats a half and takes its second character, a comma in "0,5". Latin digits are asked for so
 * that the sign stands in that place.
 */
const decimalOf = (code: string) => new Intl.NumberFormat(code, { numberingSystem: 'latn' }).format(0.5).charAt(1);

/**
 * The last minutes are only looked at, so the replacement ends with a colon and they follow it:
 * "10:00–12:30".
 */
const OPEN = /(?<![\d.,:])([012]?\d)\.([0-5]\d)(\s?[–-]\s?[012]?\d)\.(?=[0-5]\d(?![\d.,]))/g;

/** "10.00–12.30" are times where numbers have a comma. */
export const openingHours = (code: string): ((text: string) => string) =>
  decimalOf(code) === ',' ? (text) => text.replaceAll(OPEN, '$1:$2$3:') : (text) => text;

export function hourReader({ fullHour }: Table): (text: string) => string {
  // An empty `fullHour` isn't the same as a missing one: it still shortens "10:00" to "10", with
  // no word behind.
  if (fullHour === undefined) return (text) => text;
  // Takes in the word for the hour if it is already there, or "10:00 Uhr" would say it twice.
  const hour = new RegExp(
    String.raw`(?<![\d.,:])([012]?\d):00(?![\d:]|[.,]\d)(?:\s${fullHour || '!'}(?!\p{L}))?`,
    'gu',
  );
  return (text) => text.replaceAll(hour, `$1 ${fullHour}`.trim());
}

const MONEY = /\p{Sc}$/u;
const NUMBER = String.raw`\d+(?:[.,]\d+)*`;
/**
 * The first part is greedy, so the last sign before two digits parts the cents: "1.250,50" gives
 * "1.250" and "50".
 */
const CENTS = /^(.+)[.,](\d\d)$/;

/** Reads what stands around a number: its minus, thousands or millions, and what it counts. */
export function unitReader(table: Table, code: string): (text: string) => string {
  const { units = {}, thousands = {}, millions = {}, cents = {}, and = '', minus = '' } = table;
  const plural = new Intl.PluralRules(code);
  const decimal = decimalOf(code);
  // Drops the signs between thousands and puts a point for the language's decimal sign, since
  // `Number` knows no other: with a comma as that sign, "1.250,5" is 1250.5.
  const ruleOf = (number: string) => {
    const [whole = '', ...rest] = number.split(decimal);
    return plural.select(Number(`${whole.replaceAll(/\D/g, '')}.${rest.join('')}`));
  };
  const formOf = (counted: Counted, rule: Intl.LDMLPluralRule) =>
    typeof counted === 'string' ? counted : (counted[rule] ?? counted.other);
  const magnitudes = { ...thousands, ...millions };
  const [unitOf, magnitudeOf, centOf] = [finder(units), finder(magnitudes), finder(cents)];
  const isThousand = finder(thousands);

  /** "12,50 €" is twelve euros and fifty cents. */
  const priceOf = (number: string, unit: string): string[] | undefined => {
    const [, whole, rest] = CENTS.exec(number) ?? [];
    const cent = centOf(unit);
    // Without cents, or without a unit that has them, the caller goes on with the number in one
    // piece.
    if (!whole || !rest || !cent) return undefined;
    const money = [whole, formOf(unitOf(unit)!, ruleOf(whole))];
    const change = [String(Number(rest)), formOf(cent, ruleOf(rest))];
    if (rest === '00') return money;
    // "0,50 €" names the cents alone, and `rest` went through `Number` so that "05" is said as 5.
    return whole === '0' ? change : [...money, and, ...change];
  };

  const signs = Object.keys(units).filter((unit) => MONEY.test(unit));
  const blank = String.raw`[^\S\n]?`;
  // A hyphen counts as a minus only at the start or behind a blank, an opening bracket or an
  // opening quote, which keeps it apart from the one in a span or a word. The real minus sign is
  // captured; the hyphen is not, and is checked again below.
  const pattern = new RegExp(
    String.raw`(?:(?<![^\s\p{Ps}\p{Pi}])-|(−))?(?:(?<!\p{L})(${anyOf(signs)})${blank})?(?<![\p{Lu}\p{Ll}\p{N}]|\d[.,:/])(${NUMBER})` +
      String.raw`(?:${blank}(${anyOf(Object.keys(magnitudes))})(?:${END}(?=\s+\S))?)?` +
      `(?:${blank}(${anyOf(Object.keys(units))}))?`,
    'gu',
  );
  return (text) =>
    text.replaceAll(pattern, (found: string, below, sign, number: string, magnitude, after) => {
      const unit = after ?? sign ?? '';
      const [counted, many] = [unitOf(unit), magnitudeOf(magnitude ?? '')];
      // A hyphen needs a unit to be a minus: "-5 °C" is below zero, while a plain "-5" stays as it
      // is.
      const isBelow = below || (counted && found.startsWith('-'));
      if (!counted && !many && !(isBelow && minus)) return found;
      const rule = ruleOf(number);
      // Behind a magnitude the unit follows that, not the number: "1 million" takes the form for
      // 1,000,000, which is where "d'euros" comes from.
      const countedRule = many ? plural.select(isThousand(magnitude) ? 1000 : 1_000_000) : rule;
      // A sum with a magnitude has no cents, so "2,50 millions" must not be split.
      const said = (!many && priceOf(number, unit)) || [
        number,
        many ? formOf(many, rule) : '',
        counted ? formOf(counted, countedRule) : '',
      ];
      return [isBelow ? minus : '', ...said].filter(Boolean).join(' ');
    });
}
