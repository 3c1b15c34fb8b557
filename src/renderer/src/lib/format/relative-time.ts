import type { TimeStamp } from '#shared/wire/time-stamp.ts';
import { dayFormat, relativeTimeFormat, timeFormat } from './formatters.ts';

/** Larger numbers are milliseconds. */
const FIRST_MILLISECONDS = 1e12;

/** Not the day in a date without a time. */
const ZONE = /(?:Z|GMT|UTC|:.*[+-]\d{2}(?::?\d{2})?)$/i;

/** In epoch milliseconds; null for none and for an unreadable one. Some backends send numbers as text. */
export function stampToMs(stamp: TimeStamp | null | undefined): number | null {
  const number = typeof stamp === 'string' && stamp.trim() ? Number(stamp) : stamp;
  if (typeof number === 'number' && Number.isFinite(number))
    return number < FIRST_MILLISECONDS ? number * 1000 : number;
  if (typeof stamp !== 'string') return null;
  const ms = Date.parse(ZONE.test(stamp) ? stamp : `${stamp}Z`);
  return Number.isNaN(ms) ? null : ms;
}

const STEPS: [unit: Intl.RelativeTimeFormatUnit, size: number][] = [
  ['second', 60],
  ['minute', 60],
  ['hour', 24],
  ['day', 7],
  ['week', 4.34524],
  ['month', 12],
  ['year', Infinity],
];

/** "3 minutes ago", in the locale's own words; empty for no readable stamp. */
export function formatRelative(stamp: TimeStamp | null | undefined, locale: string, now = Date.now()): string {
  const then = stampToMs(stamp);
  if (then === null) return '';
  let difference = (then - now) / 1000;
  for (const [unit, size] of STEPS) {
    const whole = Math.round(difference);
    if (Math.abs(difference) < size && Math.abs(whole) < size) return relativeTimeFormat(locale).format(whole, unit);
    difference /= size;
  }
  return '';
}

/** To the second for today's, for takes made one after the other; empty for no readable stamp. */
export function formatMoment(stamp: TimeStamp | null | undefined, locale: string, now = Date.now()): string {
  const then = stampToMs(stamp);
  if (then === null) return '';
  const today = new Date(then).toDateString() === new Date(now).toDateString();
  return (today ? timeFormat : dayFormat)(locale).format(then);
}
