/*
 * Pairs a schema with a reader for each kind of request value, and checks whole objects against
 * such pairs. A reader answers `undefined` for what doesn't fit; `readFields` gathers these
 * answers and throws a single 422 refusal that lists them all. `schemaOf` builds its description
 * from the same fields, so what is described and what is read change together.
 */
import { isRecord } from '#shared/utils/parse-record.ts';
import { Refusal } from '../refusal.ts';
import { Upload } from './upload.ts';

/** One named value of a request body: how to read it, and how the API description shows it. */
export interface Field<T> {
  readonly schema: Record<string, unknown>;
  readonly required: boolean;
  /** `undefined` when the value does not fit. */
  readonly read: (value: unknown) => T | undefined;
}

export type Fields = Record<string, Field<unknown>>;
/**
 * Takes the type from what the reader returns, so an optional field comes out as `T | undefined`.
 */
export type Values<F extends Fields> = { [K in keyof F]: F[K] extends Field<infer T> ? T : never };

const field = <T>(schema: Record<string, unknown>, read: Field<T>['read']): Field<T> => ({
  schema,
  required: true,
  read,
});

export const text = field({ type: 'string' }, (value) => (typeof value === 'string' ? value : undefined));

/** Forms send numbers and flags as text. */
export const number = field({ type: 'number' }, (value) => {
  // A blank string stays a string and is refused, since `Number(' ')` would turn it into 0. '12'
  // becomes 12, and '1e999' fails below as infinite.
  const parsed = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof parsed === 'number' && Number.isFinite(parsed) ? parsed : undefined;
});

export const integer = field({ type: 'integer' }, (value) => {
  const parsed = number.read(value);
  return Number.isSafeInteger(parsed) ? parsed : undefined;
});

export const flag = field({ type: 'boolean' }, (value) => {
  if (typeof value === 'boolean') return value;
  // Numbers are compared by their text too: 1 reads as true, 0 as false, and 2 doesn't fit.
  const word = String(value).toLowerCase();
  return ['true', '1', 'yes'].includes(word) ? true : ['false', '0', 'no'].includes(word) ? false : undefined;
});

export const upload = field({ type: 'string', format: 'binary' }, (value) =>
  value instanceof Upload ? value : undefined,
);

export const oneOf = <const T extends string>(...words: T[]) =>
  field({ type: 'string', enum: words }, (value) => words.find((word) => word === value));

export const record = field({ type: 'object' }, (value) => (isRecord(value) ? value : undefined));

export const list = field({ type: 'array' }, (value) => (Array.isArray(value) ? (value as unknown[]) : undefined));

export const anything = field<unknown>({}, (value) => value);

/**
 * Only absence is excused: a value that is given must still pass the inner reader.
 */
export const optional = <T>(inner: Field<T>): Field<T | undefined> => ({ ...inner, required: false });

/** What an object with these fields looks like, for whoever is to write one. */
export const schemaOf = (fields: Fields) => ({
  type: 'object',
  properties: Object.fromEntries(Object.entries(fields).map(([name, field]) => [name, field.schema])),
  required: Object.keys(fields).filter((name) => fields[name]?.required),
});

/** Reads every field or refuses with the list of what does not fit. */
export function readFields<F extends Fields>(fields: F, source: Record<string, unknown>): Values<F> {
  const faults: { type: string; loc: string[]; msg: string }[] = [];
  const values: Record<string, unknown> = {};
  // Goes by the fields and not by the source, so names that no field knows are dropped without a
  // fault.
  for (const [name, { read, required }] of Object.entries(fields)) {
    const given = source[name];
    const missing = given === undefined || given === null;
    // The name then gets no key at all, also where null was sent.
    if (missing && !required) continue;
    const value = missing ? undefined : read(given);
    if (value === undefined)
      faults.push({
        type: missing ? 'missing' : 'value_error',
        loc: ['body', name],
        msg: missing ? 'Field required' : 'Value does not fit',
      });
    values[name] = value;
  }
  if (faults.length > 0) throw new Refusal(422, faults);
  return values as Values<F>;
}
