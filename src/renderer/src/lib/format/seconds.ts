import { isolate } from './isolate.ts';
import { figure } from './figure.ts';
import { rounded } from './plain-figure.ts';

/** Plain seconds with a fixed number of decimals, or a dash when unknown. */
export const formatSeconds = (value: number | null | undefined, digits = 1): string =>
  typeof value === 'number' && Number.isFinite(value) ? figure(value, digits) : '—';

/** A time as people type it, "77.25", "20,5 s", ".5", "1:17.3" or "1:02:05", in seconds; null when it is none. */
export function parseTime(typed: string): number | null {
  const time = /^\s*(?:(?:(\d+):)?(\d+):)?(\d+(?:[.,]\d*)?|[.,]\d+)\s*s?\s*$/i.exec(typed);
  if (!time) return null;
  const [, hours = '0', minutes = '0', seconds = '0'] = time;
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds.replace(',', '.'));
}

/** The same for how long something lasts, which is never no time at all. */
export const parseLength = (typed: string): number | null => parseTime(typed) || null;

const positive = (seconds: number) => (Number.isFinite(seconds) && seconds > 0 ? seconds : 0);

/** "1:02.5"; with `hours` and from an hour on "1:02:05.0". */
export function formatTimestamp(seconds: number, { decimals = 1, hours = false } = {}): string {
  const scale = 10 ** decimals;
  // Rounded before it is split, so that no part can read 60.
  const ticks = Math.round(positive(seconds) * scale);
  const whole = Math.floor(ticks / scale);
  const minutes = Math.floor(whole / 60);
  const two = (value: number) => String(value).padStart(2, '0');
  const clock = hours && minutes >= 60 ? `${Math.floor(minutes / 60)}:${two(minutes % 60)}` : String(minutes);
  const fraction = decimals > 0 ? `.${String(ticks % scale).padStart(decimals, '0')}` : '';
  return `${clock}:${two(whole % 60)}${fraction}`;
}

/** The time left of something that counts down: "1:00", "62:05". */
export const formatEta = (seconds: number): string => formatTimestamp(seconds, { decimals: 0 });

export function splitRoundedMinutes(seconds: number): { minutes: number; seconds: number } {
  const whole = Math.round(positive(seconds));
  return { minutes: Math.floor(whole / 60), seconds: whole % 60 };
}

/** A time that has passed, or goes on, as a clock shows it: "0:59", from an hour on "1:02:05". */
export const formatDuration = (seconds: number | null | undefined): string =>
  formatTimestamp(Math.floor(seconds ?? 0), { decimals: 0, hours: true });

type TimeUnit = 'second' | 'minute' | 'hour';

/** "22.4 s"; other languages than English shorten the unit in their own way: "22,4 sn." */
const inUnit = (value: number, unit: TimeUnit, gap: string, decimals = 0): string =>
  /^(en|$)/.test(document.documentElement.lang)
    ? `${figure(value, decimals)}${gap}${unit[0]}`
    : figure(value, decimals, { style: 'unit', unit, unitDisplay: 'short' });

/** "22.4s" */
export const shortSeconds = (value: number): string => isolate(inUnit(value, 'second', '', 1));

/** A length in its two largest units: "22.4 s", "17 m 22 s", "27 h 46 m"; a dash when unknown. `tight` has "17m 22s". */
export function formatLength(value: number | null | undefined, { decimals = 1, tight = false } = {}): string {
  if (typeof value !== 'number' || !Number.isFinite(value)) return '—';
  const gap = tight ? '' : ' ';
  const short = rounded(positive(value), decimals);
  if (short < 60) return isolate(inUnit(short, 'second', gap, decimals));
  const { minutes, seconds } = splitRoundedMinutes(value);
  if (minutes < 60) return isolate(`${inUnit(minutes, 'minute', gap)} ${inUnit(seconds, 'second', gap)}`);
  return isolate(`${inUnit(Math.floor(minutes / 60), 'hour', gap)} ${inUnit(minutes % 60, 'minute', gap)}`);
}
