import * as v from 'valibot';

/** A file that came with a request: the page gives a `Blob`, the backend finds it on its disk. */
export interface SentFile {
  /** As the caller named it: good for an ending or a title, never for a path. */
  readonly name: string;
  readonly path: string;
  readonly size: number;
  readonly bytes: () => Promise<Uint8Array<ArrayBuffer>>;
  readonly text: () => Promise<string>;
  /** Takes it out of the call, for good. */
  readonly keepAs: (path: string) => Promise<void>;
}

export type Field<Given = unknown, Read = Given> = v.GenericSchema<Given, Read>;
export type Fields = Readonly<Record<string, Field>>;
/** What is read by these fields. */
export type ValuesOf<F extends Fields> = v.InferOutput<v.ObjectSchema<F, undefined>>;

/** `as` is how the description of the API shows it. */
const read = <Given, Read = Given>(as: object, reader: (value: unknown) => unknown) =>
  v.pipe(
    v.unknown(),
    v.metadata({ as }),
    v.rawTransform(({ dataset, addIssue, NEVER }) => {
      const value = reader(dataset.value);
      if (value === undefined) {
        addIssue({ message: 'Value does not fit' });
        return NEVER;
      }
      return value;
    }),
  ) as unknown as Field<Given, Read>;

/** Forms and addresses carry numbers and flags as text. */
export const toNumber = (value: unknown) => {
  const parsed = typeof value === 'string' && value.trim() ? Number(value) : value;
  return Number.isFinite(parsed) ? (parsed as number) : undefined;
};

const toFlag = (value: unknown) => {
  if (typeof value === 'boolean') return value;
  const word = String(value).toLowerCase();
  return ['true', '1', 'yes'].includes(word) ? true : ['false', '0', 'no'].includes(word) ? false : undefined;
};

export const text = /* @__PURE__ */ v.string();
/** Others may write it as a number. */
export const asText = /* @__PURE__ */ v.pipe(v.union([text, v.number()]), v.transform(String));
export const number = /* @__PURE__ */ read<number>({ type: 'number' }, toNumber);
export const integer = /* @__PURE__ */ read<number>({ type: 'integer' }, (value) => {
  const parsed = toNumber(value);
  return Number.isSafeInteger(parsed) ? parsed : undefined;
});
/** Some forms have always carried it as a digit. */
export const flag = /* @__PURE__ */ read<boolean | '0' | '1', boolean>({ type: 'boolean' }, toFlag);
export const upload = /* @__PURE__ */ read<Blob, SentFile>({ type: 'string', format: 'binary' }, (value) =>
  typeof value === 'object' && value !== null && 'keepAs' in value ? value : undefined,
);

const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** `v.record` would lose what people call "constructor" or "prototype". */
export const record = /* @__PURE__ */ read<Readonly<Record<string, unknown>>>({ type: 'object' }, (value) =>
  isObject(value) ? value : undefined,
);
/** By names that people have given. What is no text is passed over. */
export const textsByName = /* @__PURE__ */ read<Readonly<Record<string, string>>>(
  { type: 'object', additionalProperties: { type: 'string' } },
  (value) =>
    isObject(value)
      ? Object.fromEntries(Object.entries(value).filter(([, one]) => typeof one === 'string'))
      : undefined,
);
/**
 * An object that is taken as it comes, whatever an older version has put into it. Whoever sends it has to know these of its
 * fields; whoever reads it checks them.
 */
/* @__NO_SIDE_EFFECTS__ */
export const kept = <Sent extends object>() =>
  record as unknown as Field<Sent, { readonly [Name in keyof Sent]?: unknown }>;
export const anything = /* @__PURE__ */ v.unknown();
/** Whoever sends it has to keep to this type; whoever reads it takes what can be used, and says what is lacking. */
/* @__NO_SIDE_EFFECTS__ */
export const unread = <Sent>() => anything as Field as Field<Sent, unknown>;
/** Of a list the entries that fit. Nothing but a list will do. */
/* @__NO_SIDE_EFFECTS__ */
export const soundList = <const Entry extends v.GenericSchema>(entry: Entry) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform((entries) =>
      entries.flatMap((one): v.InferOutput<Entry>[] => {
        const { success, output } = v.safeParse(entry, one);
        return success ? [output] : [];
      }),
    ),
  ) as unknown as Field<v.InferInput<Entry>[], v.InferOutput<Entry>[]>;
export const list = /* @__PURE__ */ v.array(v.unknown());

/* @__NO_SIDE_EFFECTS__ */
export const oneOf = <const T extends string>(...words: T[]) => v.picklist(words);
/** Null counts as left out, also deep within a body. */
/* @__NO_SIDE_EFFECTS__ */
export const optional = <T extends v.GenericSchema>(field: T) =>
  v.optional(
    v.pipe(
      v.nullable(field),
      v.transform((value) => value ?? undefined),
    ) as unknown as Field<v.InferInput<T> | null, v.InferOutput<T>>,
  );
/** A wish that is passed over when it doesn't fit. */
/* @__NO_SIDE_EFFECTS__ */
export const lenient = <T extends v.GenericSchema>(field: T) => v.fallback(optional(field), undefined);
