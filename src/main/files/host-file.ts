import { basename, isAbsolute } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';

export const absolutePath = v.pipe(v.string(), v.check(isAbsolute));

/** A small file that the host keeps for itself, private to its user; undefined while there is none. */
export const hostFile = <const Form extends v.GenericSchema>(
  path: string,
  form: Form,
  { indent = 2, isVital = false } = {},
): JsonFile<v.InferOutput<Form> | undefined> =>
  new JsonFile<v.InferOutput<Form> | undefined>(path, undefined, form, {
    mode: 0o600,
    indent,
    isVital,
    damaged: () => console.warn(`[files] ${basename(path)} was damaged, and has been set aside`),
  });
