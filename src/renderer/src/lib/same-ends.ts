/**
 * How many items two lists, or letters two texts, share at their start, and how many of the others at their end. Of a
 * list of thousands a change replaces a few: whoever asks this first looks at those alone.
 */
export function sameEnds(one: ArrayLike<unknown>, other: ArrayLike<unknown>): { head: number; tail: number } {
  const shorter = Math.min(one.length, other.length);
  let head = 0;
  while (head < shorter && one[head] === other[head]) head++;
  const [last, otherLast] = [one.length - 1, other.length - 1];
  let tail = 0;
  while (tail < shorter - head && one[last - tail] === other[otherLast - tail]) tail++;
  return { head, tail };
}
