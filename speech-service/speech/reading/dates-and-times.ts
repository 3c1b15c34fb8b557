import { decimalOf } from './figures.ts';
import type { Table } from './table.ts';

const DATE = /(?<![\d./-])(\d{1,2})([./-])(\d{1,2})\2(\d{4})(?![\d/-]|\.\d)/g;
const ISO_DATE = /(?<![\d./-])(\d{4})-(\d\d)-(\d\d)(?![\d/-]|\.\d)/g;

export function dateReader({ date, monthFirst = false }: Table): (text: string) => string {
  if (!date) return (text) => text;
  const read = (found: string, day: string, month: string, year: string) =>
    Number(day) >= 1 && Number(day) <= 31 && Number(month) >= 1 && Number(month) <= 12
      ? date(Number(day), Number(month) - 1, Number(year))
      : found;
  return (text) =>
    text
      .replaceAll(DATE, (found, one: string, _, other: string, year: string) =>
        monthFirst && Number(one) <= 12 ? read(found, other, one, year) : read(found, one, other, year),
      )
      .replaceAll(ISO_DATE, (found, year: string, month: string, day: string) => read(found, day, month, year));
}

const OPEN = /(?<![\d.,:])([012]?\d)\.([0-5]\d)(\s?[–-]\s?[012]?\d)\.(?=[0-5]\d(?!\d|[.,]\d))/g;

/** "10.00–12.30" are times where numbers have a comma. */
export const openingHours = (code: string): ((text: string) => string) =>
  decimalOf(code) === ',' ? (text) => text.replaceAll(OPEN, '$1:$2$3:') : (text) => text;

export function hourReader({ fullHour }: Table): (text: string) => string {
  if (fullHour === undefined) return (text) => text;
  const hour = new RegExp(
    String.raw`(?<![\d.,:])([012]?\d):00(?![\d:]|[.,]\d)(?:\s${fullHour || '!'}(?!\p{L}))?`,
    'gu',
  );
  return (text) => text.replaceAll(hour, `$1 ${fullHour}`.trim());
}
