import { timingSafeEqual } from 'node:crypto';

/** For secrets: takes as long for every text of that length. */
export function sameText(one: string, other: string): boolean {
  const [a, b] = [Buffer.from(one), Buffer.from(other)];
  return a.length === b.length && timingSafeEqual(a, b);
}
