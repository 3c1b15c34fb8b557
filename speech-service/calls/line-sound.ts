/*
 * Measures samples at the line's rate in seconds, and copies pieces in order into one new array.
 */
import { LINE_RATE } from '../sound/rates.ts';

export const secondsOf = ({ length }: Int16Array) => length / LINE_RATE;

export function joinSound(pieces: readonly Int16Array[]): Int16Array {
  const whole = new Int16Array(pieces.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}
