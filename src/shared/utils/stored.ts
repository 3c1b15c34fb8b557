import * as v from 'valibot';
import { soundList } from '../wire/fields.ts';
import { isRecord, valueIn } from './parse-record.ts';

export { soundList };

/**
 * For what is kept and read back by another version, or after damage: a field that is missing or odd takes its usual value,
 * and costs nothing else. The type of what is kept, its usual values and the fields that are written follow from the schema.
 */
/* @__NO_SIDE_EFFECTS__ */
export const usually = <const Schema extends v.GenericSchema>(schema: Schema, value: v.InferOutput<Schema>) =>
  v.fallback(schema, value);

/** `v.record` would take a list, and lose what people call "constructor". */
export const anyRecord = /* @__PURE__ */ v.custom<Record<string, unknown>>(isRecord);

/** An object to which a newer version may have added fields: they stay, though nobody here knows them. */
/* @__NO_SIDE_EFFECTS__ */
export const growing = <const Fields extends v.ObjectEntries>(fields: Fields) =>
  // Valibot takes a list for an object.
  Object.assign(v.pipe(anyRecord, v.looseObject(fields)), { entries: fields }) as unknown as v.ObjectSchema<
    Fields,
    undefined
  >;

/** One of these words, or one that a newer version has added. */
/* @__NO_SIDE_EFFECTS__ */
export const word = <Words extends string>() => v.string() as unknown as v.GenericSchema<Words>;

/** A field that is there only while it fits. */
/* @__NO_SIDE_EFFECTS__ */
export const ifSound = <const Schema extends v.GenericSchema>(schema: Schema) =>
  v.fallback(v.optional(schema), undefined);

/** Such an object with only those of its fields that are there and fit, so that it can be laid over the usual ones. */
/* @__NO_SIDE_EFFECTS__ */
export const sparse = <const Fields extends v.ObjectEntries>(fields: Fields) =>
  v.pipe(
    anyRecord,
    v.transform((record) =>
      Object.fromEntries(
        Object.entries(record).flatMap(([name, one]) =>
          (Object.hasOwn(fields, name) ? fitting(fields[name] as v.GenericSchema, one) : [one]).map(
            (sound) => [name, sound] as const,
          ),
        ),
      ),
    ),
  ) as unknown as v.GenericSchema<unknown, { [Name in keyof Fields]?: v.InferOutput<Fields[Name]> }>;

/** What counts as a whole or not at all. */
/* @__NO_SIDE_EFFECTS__ */
export const wholeOrNull = <const Schema extends v.GenericSchema>(schema: Schema) =>
  v.fallback(v.nullable(schema), null);

/* @__NO_SIDE_EFFECTS__ */
const fitting = <const Schema extends v.GenericSchema>(schema: Schema, value: unknown): v.InferOutput<Schema>[] => {
  const { success, output } = v.safeParse(schema, value);
  return success ? [output] : [];
};

/** Of a list the entries that fit, and none of anything else. */
/* @__NO_SIDE_EFFECTS__ */
export const soundEntries = <const Entry extends v.GenericSchema>(entry: Entry) => v.fallback(soundList(entry), []);

/** Of a record, such as one by ids, the values that fit. */
/* @__NO_SIDE_EFFECTS__ */
export const soundValues = <const Value extends v.GenericSchema>(value: Value) =>
  v.fallback(
    v.pipe(
      anyRecord,
      v.transform((record) =>
        Object.fromEntries(
          Object.entries(record).flatMap(([name, one]) => fitting(value, one).map((sound) => [name, sound] as const)),
        ),
      ),
    ),
    {},
  );

/** The value as this schema has it; undefined for something else. */
export const readAs = <const Schema extends v.GenericSchema>(
  schema: Schema,
  value: unknown,
): v.InferOutput<Schema> | undefined => fitting(schema, value)[0];

/** What is there of a value, whatever it is: the schema has a usual value for each field. */
export function readSound<const Schema extends v.GenericSchema>(schema: Schema, value: unknown): v.InferOutput<Schema> {
  const { success, output } = v.safeParse(schema, value);
  return success ? output : v.parse(schema, {});
}

/** The same of what a stored text holds. */
export const readKept = <const Schema extends v.GenericSchema>(
  schema: Schema,
  text: string | null | undefined,
): v.InferOutput<Schema> => readSound(schema, valueIn(text));
