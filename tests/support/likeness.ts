import { type Course, likenessAt } from '#speech/hearing/likeness.ts';

const MOST_SHIFT = 40;

/** How alike two whole sounds are: 1 for the same, around 0 for unrelated ones. */
export function likeness(one: Course, other: Course): number {
  const length = Math.min(one.loud.length, other.loud.length);
  if (length < 30 || Math.abs(one.loud.length - other.loud.length) > Math.max(20, length * 0.1)) return 0;
  const shifts = Array.from({ length: 2 * MOST_SHIFT + 1 }, (_, i) => i - MOST_SHIFT);
  return Math.max(0, ...shifts.map((shift) => likenessAt(other, one, shift)));
}
