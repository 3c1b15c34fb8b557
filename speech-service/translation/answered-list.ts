import type * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs, soundList } from '#shared/utils/stored.ts';

/** The list in a language model's answer: models like to put a remark or a fence around what they were asked for. */
export const answeredList = <const Entry extends v.GenericSchema>(
  answer: string,
  entry: Entry,
): v.InferOutput<Entry>[] | undefined =>
  readAs(soundList(entry), valueIn(answer.slice(answer.indexOf('['), answer.lastIndexOf(']') + 1)));
