import { rounded } from '../format/plain-figure.ts';

/** A position or length as "m:ss", without an hours field. What stands as "7.0 s" beside it is no "0:06". */
export function formatClock(seconds: number) {
  const whole = Number.isFinite(seconds) && seconds > 0 ? Math.floor(rounded(seconds, 1)) : 0;
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
