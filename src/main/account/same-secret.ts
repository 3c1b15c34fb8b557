import { timingSafeEqual } from 'node:crypto';

/** Takes as long for a wrong secret as for the right one. */
export function sameSecret(given: string, expected: string): boolean {
  const [left, right] = [Buffer.from(given), Buffer.from(expected)];
  return left.length === right.length && timingSafeEqual(left, right);
}
