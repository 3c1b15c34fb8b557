/** In seconds. */
export const MAX_TRIM_SECONDS = 60;
export const MIN_TRIM_SECONDS = 0.02;
/** Samples per second: speech keeps all that a voice is made from. */
export const TRIM_RATE = 22_050;

/** A part of a recording, in seconds from its beginning. */
export interface Stretch {
  start: number;
  end: number;
}

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** These two move one end. Beyond the longest stretch the other end follows. */
export function moveStart({ end }: Stretch, to: number): Stretch {
  const start = within(to, 0, end - MIN_TRIM_SECONDS);
  return { start, end: Math.min(end, start + MAX_TRIM_SECONDS) };
}

export function moveEnd({ start }: Stretch, to: number, duration: number): Stretch {
  const end = within(to, start + MIN_TRIM_SECONDS, duration);
  return { start: Math.max(start, end - MAX_TRIM_SECONDS), end };
}

export function moveStretch({ start, end }: Stretch, to: number, duration: number): Stretch {
  const length = end - start;
  const moved = within(to, 0, duration - length);
  return { start: moved, end: Math.min(duration, moved + length) };
}
