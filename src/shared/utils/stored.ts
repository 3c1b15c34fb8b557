import * as v from 'valibot';
import { parseRecord } from './parse-record.ts';

/**
 * For what is kept and read back by another version, or after damage: a field that is missing or odd takes its usual value,
 * and costs nothing else. The type of what is kept, its usual values and the fields that are written follow from the schema.
 */
/* @__NO_SIDE_EFFECTS__ */
export const usually = <const Schema extends v.GenericSchema>(schema: Schema, value: v.InferOutput<Schema>) =>
  v.fallback(schema, value);

/** Of a list the entries that fit. */
/* @__NO_SIDE_EFFECTS__ */
export const soundEntries = <const Entry extends v.GenericSchema>(entry: Entry) =>
  v.fallback(
    v.pipe(
      v.array(v.unknown()),
      v.transform((entries) =>
        entries.flatMap((one) => {
          const { success, output } = v.safeParse(entry, one);
          return success ? [output] : [];
        }),
      ),
    ),
    [],
  );

/** What a stored text holds, whatever it holds: the schema has a usual value for each field. */
export const readKept = <const Schema extends v.GenericSchema>(
  schema: Schema,
  text: string | null | undefined,
): v.InferOutput<Schema> => v.parse(schema, parseRecord(text));
