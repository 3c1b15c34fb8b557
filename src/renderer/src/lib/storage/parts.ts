import { sameJson } from '#shared/utils/same-json.ts';
import { sameEnds } from '../same-ends.ts';

/** A long text or list as it lies on the disk: in parts, so that a change needs to write only those it touches. */
export type Long = string | readonly unknown[];

export interface Part {
  id: number;
  length: number;
}

export interface Parted {
  value: Long;
  parts: readonly Part[];
}

/** Characters, or items. */
export const PART_SIZE = { text: 32_768, list: 32 };
export const partSize = (value: Long): number => (typeof value === 'string' ? PART_SIZE.text : PART_SIZE.list);

/** Lists share the items that no change has replaced, but for one that was just read. */
function isSame(old: Long, oldStart: number, value: Long, start: number, length: number): boolean {
  if (typeof old === 'string' || typeof value === 'string')
    return old.slice(oldStart, oldStart + length) === value.slice(start, start + length);
  for (let index = 0; index < length; index++) {
    const one = old[oldStart + index];
    const other = value[start + index];
    if (one !== other && !sameJson(one, other)) return false;
  }
  return true;
}

/** Keeps the parts at both ends that hold what they held, and cuts only what lies between them anew. */
export function cutIntoParts(before: Parted, value: Long, nextId: () => number): Part[] {
  const { value: old, parts } = typeof before.value === typeof value ? before : { value: '', parts: [] };
  const size = partSize(value);
  const shift = value.length - old.length;
  const shared = typeof old === 'string' || typeof value === 'string' ? { head: 0, tail: 0 } : sameEnds(old, value);
  let start = 0;
  let head = 0;
  for (; head < parts.length; head++) {
    const { length } = parts[head]!;
    if (start + length > shared.head && !isSame(old, start, value, start, length)) break;
    start += length;
  }
  let end = value.length;
  let tail = parts.length;
  for (; tail > head; tail--) {
    const { length } = parts[tail - 1]!;
    const begin = end - length;
    if (begin < start) break;
    if (value.length - begin > shared.tail && !isSame(old, begin - shift, value, begin, length)) break;
    end = begin;
  }
  // Deletions would leave ever smaller parts.
  if (end > start && end - start < size / 2 && head > 0) start -= parts[--head]!.length;

  const count = Math.max(1, Math.round((end - start) / size));
  const cut = Math.ceil((end - start) / count);
  const between: Part[] = [];
  // Most often one part takes the place of one, and the disk has nothing to take away.
  const free = parts.slice(head, tail).map(({ id }) => id);
  for (; start < end; start += cut) between.push({ id: free.shift() ?? nextId(), length: Math.min(cut, end - start) });
  return [...parts.slice(0, head), ...between, ...parts.slice(tail)];
}
