import type { Counted, Table } from './table.ts';
import { anyOf, finder } from './words.ts';

/** Thousands that are parted by blanks. More digits behind them, or nine without a protected blank, are a telephone number. */
const GROUPS = /(?<![\d+.,:/-]|[\d)]\s)[1-9]\d{0,2}(?:[ \u{A0}\u{2009}\u{202F}]\d{3})+(?![\d-]|\s\d)/gu;
const TELEPHONE = /^\d{3} \d{3} \d{3}$/;

export const joinGroups = (text: string): string =>
  text.replaceAll(GROUPS, (number) => (TELEPHONE.test(number) ? number : number.replaceAll(/\s/g, '')));

const DATE = /(?<![\d./-])(\d{1,2})([./-])(\d{1,2})\2(\d{4})(?![\d/-]|\.\d)/g;
const ISO_DATE = /(?<![\d./-])(\d{4})-(\d\d)-(\d\d)(?![\d/-]|\.\d)/g;

export function dateReader(said: NonNullable<Table['date']>): (text: string) => string {
  const read = (found: string, day: string, month: string, year: string) =>
    Number(day) >= 1 && Number(day) <= 31 && Number(month) >= 1 && Number(month) <= 12
      ? said(Number(day), Number(month) - 1, Number(year))
      : found;
  return (text) =>
    text
      .replaceAll(DATE, (found, day: string, _, month: string, year: string) => read(found, day, month, year))
      .replaceAll(ISO_DATE, (found, year: string, month: string, day: string) => read(found, day, month, year));
}

const MONEY = /^\p{Sc}$/u;
const NUMBER = String.raw`\d+(?:[.,]\d+)*`;

/** Reads what stands around a number: its minus, thousands or millions, and what it counts. */
export function unitReader({ units = {}, magnitudes = {}, minus }: Table, code: string): (text: string) => string {
  const plural = new Intl.PluralRules(code);
  const decimal = new Intl.NumberFormat(code, { numberingSystem: 'latn' }).format(0.5).charAt(1);
  const valueOf = (number: string) => {
    const [whole = '', ...rest] = number.split(decimal);
    return Number(`${whole.replaceAll(/\D/g, '')}.${rest.join('')}`);
  };
  const formOf = (counted: Counted, rule: Intl.LDMLPluralRule) =>
    typeof counted === 'string' ? counted : (counted[rule] ?? counted.other);
  const unitOf = finder(units);
  const magnitudeOf = finder(magnitudes);
  const signs = Object.keys(units).filter((unit) => MONEY.test(unit));
  const pattern = new RegExp(
    String.raw`(?:(?<![^\s\p{Ps}\p{Pi}])-|(−))?(?:(${anyOf(signs)})\s?)?(?<![\p{L}\p{N}]|\d[.,:/])(${NUMBER})` +
      String.raw`(?:[^\S\n]?(${anyOf(Object.keys(magnitudes))}))?(?:[^\S\n]?(${anyOf(Object.keys(units))}))?`,
    'gu',
  );
  return (text) =>
    text.replaceAll(pattern, (found: string, below, sign, number: string, magnitude, unit) => {
      const counted = unitOf(unit ?? sign ?? '');
      const thousands = magnitudeOf(magnitude ?? '');
      const isBelow = below || (counted && found.startsWith('-'));
      if (!counted && !thousands && !(isBelow && minus)) return found;
      const rule = plural.select(valueOf(number));
      return [
        isBelow && (minus ?? '-'),
        number,
        thousands && formOf(thousands, rule),
        counted && formOf(counted, thousands ? 'many' : rule),
      ]
        .filter(Boolean)
        .join(' ');
    });
}
