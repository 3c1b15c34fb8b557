/** A time to wait as people say it: "12 sec", "50 sec", "3 min". The further off, the rounder. */
export function formatWait(seconds: number, locale: string): string {
  const minutes = seconds >= 90;
  const value = minutes
    ? Math.round(seconds / 60)
    : seconds >= 20
      ? Math.round(seconds / 5) * 5
      : Math.max(1, Math.round(seconds));
  const unit = minutes ? 'minute' : 'second';
  return new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'short' }).format(value);
}
