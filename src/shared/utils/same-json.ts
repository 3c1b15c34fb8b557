import { isRecord } from './parse-record.ts';

/** Whether two values say the same in JSON: the order of a record's fields doesn't matter. */
export function sameJson(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (Array.isArray(one))
    return Array.isArray(other) && one.length === other.length && one.every((item, at) => sameJson(item, other[at]));
  if (!isRecord(one) || !isRecord(other)) return false;
  return Object.keys({ ...one, ...other }).every((field) => sameJson(one[field], other[field]));
}
