import { withoutGaps } from '#shared/utils/without-gaps.ts';

/** The record with these fields, of which undefined takes one away; the same record when that changes nothing. */
export function withFields<Fields extends object>(record: Fields, fields: Partial<Fields>): Fields {
  const changes = Object.entries(fields);
  if (changes.every(([field, value]) => record[field as keyof Fields] === value)) return record;
  return withoutGaps({ ...record, ...fields }) as Fields;
}

/** A list or map that is stored only while something is in it. */
export const unlessEmpty = <Value extends object>(value: Value): Value | undefined =>
  Object.keys(value).length > 0 ? value : undefined;
