import type * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';

/** What a question to an interpreter has printed behind its mark, last of all: packages that it loads print things, too. */
export function probeAnswer<const Form extends v.GenericSchema>(
  output: string,
  mark: string,
  form: Form,
): v.InferOutput<Form> | undefined {
  const line = output.split(/\r?\n/).findLast((text) => text.startsWith(mark));
  return readAs(form, valueIn(line?.slice(mark.length)));
}
