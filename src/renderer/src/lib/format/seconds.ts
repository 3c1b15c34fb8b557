/** Plain seconds with a fixed number of decimals, or a dash when unknown. */
export const formatSeconds = (value: number | null | undefined, digits = 1): string =>
  typeof value === 'number' && Number.isFinite(value) ? value.toFixed(digits) : '—';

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

/** "22.4 s", from a minute on "17 min 22 s"; a dash when unknown. */
export function formatLength(value: number | null | undefined): string {
  if (typeof value !== 'number' || !Number.isFinite(value)) return '—';
  const { minutes, seconds } = splitRoundedMinutes(value);
  return value < 60 ? `${formatSeconds(value)} s` : `${minutes} min ${seconds} s`;
}
