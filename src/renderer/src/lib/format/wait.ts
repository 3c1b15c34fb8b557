type TimeUnit = 'second' | 'minute' | 'hour';

const inUnits = (value: number, unit: TimeUnit, locale: string) =>
  new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'short', maximumFractionDigits: 1 }).format(value);

/** A time to wait as people say it: "12 sec", "50 sec", "3 min". The further off, the rounder. */
export function formatWait(seconds: number, locale: string): string {
  if (seconds >= 90) return inUnits(Math.round(seconds / 60), 'minute', locale);
  return inUnits(seconds >= 20 ? Math.round(seconds / 5) * 5 : Math.max(1, Math.round(seconds)), 'second', locale);
}

/** The time that a download still takes: "13 sec", "3 min", "1.5 hr"; empty when there is none to tell. */
export function formatInstallEta(seconds: number | null | undefined, locale: string): string {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds <= 0) return '';
  if (Math.ceil(seconds) < 60) return inUnits(Math.ceil(seconds), 'second', locale);
  if (Math.ceil(seconds / 60) < 60) return inUnits(Math.ceil(seconds / 60), 'minute', locale);
  return inUnits(Math.round(seconds / 360) / 10, 'hour', locale);
}
