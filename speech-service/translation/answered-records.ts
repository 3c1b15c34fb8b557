import * as v from 'valibot';
import { recordsFromEnd } from '#shared/utils/json-records.ts';
import { readAs, soundList } from '#shared/utils/stored.ts';

/**
 * The records in a language model's answer, each of which has `field`. Models like to put remarks, brackets or a fence around
 * what they were asked for. `undefined` when there is neither a record nor an empty list.
 */
export function answeredRecords<const Entry extends v.GenericSchema>(
  answer: string,
  field: string,
  entry: Entry,
): v.InferOutput<Entry>[] | undefined {
  const records = [...recordsFromEnd(answer, field)].toReversed();
  return records.length > 0 || /\[\s*\]/.test(answer) ? readAs(soundList(entry), records) : undefined;
}
