/*
 * Rewrites dates and clock times in figures as a language says them. The readers build their
 * patterns once and return a function from text to text, which changes nothing where the table or
 * the language gives no cause. `hourReader` finds only colons, so "10.00–12.00" reaches it only
 * after `openingHours`.
 */
import { decimalOf } from './figures.ts';
import type { Table } from './table.ts';

const DATE = String.raw`(?<![\d./-])(\d{1,2})([./-])(\d{1,2})\2(\d{4})(?![\d/-]|\.\d)`;
const ISO_DATE = String.raw`(?<![\d./-])(\d{4})-(\d\d)-(\d\d)(?![\d/-]|\.\d)`;

export function dateReader({ date, yearWord, monthFirst = false }: Table): (text: string) => string {
  if (!date) return (text) => text;
  const [word = '', short = ''] = yearWord ?? [];
  // With its full stop the short word is left to whoever knows whether a sentence ends there.
  const behind = yearWord ? String.raw`(?:\s?(${short})(?=\.)|\s?(?:${word}|${short})(?!\p{L}))?` : '()';
  // Without a year word, the empty group keeps `written` in its place; otherwise the callback
  // would get the match's offset there.
  const dates = new RegExp(DATE + behind, 'gu');
  const isoDates = new RegExp(ISO_DATE + behind, 'gu');
  // `written` is the short word before a full stop; in other cases the full word is added, even
  // where none stood. Impossible days or months leave the text as found.
  const read = (found: string, day: string, month: string, year: string, written = word) =>
    Number(day) >= 1 && Number(day) <= 31 && Number(month) >= 1 && Number(month) <= 12
      ? `${date(Number(day), Number(month) - 1, Number(year))} ${written}`.trimEnd()
      : found;
  return (text) =>
    text
      .replaceAll(dates, (found, one: string, _, other: string, year: string, written?: string) =>
        monthFirst && Number(one) <= 12
          ? read(found, other, one, year, written)
          : read(found, one, other, year, written),
      )
      .replaceAll(isoDates, (found, year: string, month: string, day: string, written?: string) =>
        read(found, day, month, year, written),
      );
}

/**
 * The last minutes are only looked at, so "10.00–12.30" becomes "10:00–12:30".
 */
const OPEN = /(?<![\d.,:])([012]?\d)\.([0-5]\d)(\s?[–-]\s?[012]?\d)\.(?=[0-5]\d(?!\d|[.,]\d))/g;

/** "10.00–12.30" are times where numbers have a comma. */
export const openingHours = (code: string): ((text: string) => string) =>
  decimalOf(code) === ',' ? (text) => text.replaceAll(OPEN, '$1:$2$3:') : (text) => text;

export function hourReader({ fullHour }: Table): (text: string) => string {
  if (fullHour === undefined) return (text) => text;
  // A word already there is taken in, lest it be said twice: "10:00 uur" and "10:00" both give "10
  // uur".
  const hour = new RegExp(
    String.raw`(?<![\d.,:])([012]?\d):00(?![\d:]|[.,]\d)(?:\s${fullHour || '!'}(?!\p{L}))?`,
    'gu',
  );
  return (text) => text.replaceAll(hour, `$1 ${fullHour}`.trim());
}
