import { readFileSync } from 'node:fs';
import type * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';

/** What a small file holds; undefined where there is none of this form. */
export function readJson<const Form extends v.GenericSchema>(
  path: string,
  form: Form,
): v.InferOutput<Form> | undefined {
  try {
    return readAs(form, valueIn(readFileSync(path, 'utf8')));
  } catch {
    return undefined;
  }
}
