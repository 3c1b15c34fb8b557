/** Gives the value of this type that a page has sent, or throws. What was not asked for is left out. */
export type Reader<T> = (value: unknown) => T;
export type Read<R> = R extends Reader<infer T> ? T : never;

/**
 * Marks a refusal that has no words of its own yet. It is not exported, so only this module can
 * tell it from other errors.
 */
class Misfit extends Error {
  constructor() {
    super('Invalid request');
  }
}

const fits = <T>(test: (value: unknown) => value is T): Reader<T> => {
  return (value) => {
    if (test(value)) return value;
    throw new Misfit();
  };
};

/** The words for a value that does not fit; those given to a part of it come first. */
export const or =
  <T>(reader: Reader<T>, message: string): Reader<T> =>
  (value) => {
    try {
      return reader(value);
    } catch (error) {
      // An inner `or` has already turned the Misfit into a plain Error, which passes through here
      // unchanged. With or(record({ a: or(flag, 'A') }), 'B'), the value { a: 1 } gives 'A' and
      // null gives 'B'.
      throw error instanceof Misfit ? new Error(message) : error;
    }
  };

export const text = ({ least = 0, most = Infinity } = {}) =>
  fits((value): value is string => typeof value === 'string' && value.length >= least && value.length <= most);
/**
 * The form must carry no g or y flag: test() would then go on from lastIndex and could judge equal
 * values differently.
 */
export const textLike = (form: RegExp) =>
  fits((value): value is string => typeof value === 'string' && form.test(value));
export const filledText = (most = Infinity) =>
  fits((value): value is string => typeof value === 'string' && value.trim() !== '' && value.length <= most);
export const number = fits((value): value is number => Number.isFinite(value));
export const count = fits((value): value is number => Number.isSafeInteger(value) && (value as number) >= 0);
export const flag = fits((value): value is boolean => typeof value === 'boolean');
export const bytes = fits(
  (value): value is Uint8Array | ArrayBuffer => value instanceof Uint8Array || value instanceof ArrayBuffer,
);
export const oneOf = <const T extends string>(...words: T[]) =>
  fits((value): value is T => (words as unknown[]).includes(value));

export const optional =
  <T>(reader: Reader<T>): Reader<T | undefined> =>
  (value) =>
    value === undefined ? undefined : reader(value);
export const nullable =
  <T>(reader: Reader<T>): Reader<T | null> =>
  (value) =>
    value === null ? null : reader(value);
/** A wish that is passed over when it does not fit. */
export const lenient =
  <T>(reader: Reader<T>): Reader<T | undefined> =>
  (value) => {
    try {
      return reader(value);
    } catch {
      // Every error ends here, a worded one from `or` included.
      return undefined;
    }
  };

export const list =
  <T>(reader: Reader<T>, { least = 0, most = Infinity } = {}): Reader<T[]> =>
  (value) => {
    if (!Array.isArray(value) || value.length < least || value.length > most) throw new Misfit();
    // One item that does not fit throws and so refuses the whole list.
    return value.map(reader);
  };

type Readers = Record<string, Reader<unknown>>;
/**
 * Picks the fields whose reader may give undefined; Fields makes those optional keys.
 */
type MayMiss<Fields extends Readers> = {
  [Name in keyof Fields]: undefined extends Read<Fields[Name]> ? Name : never;
}[keyof Fields];
type Joined<T> = { [Name in keyof T]: T[Name] };
type Fields<F extends Readers> = Joined<
  { [Name in Exclude<keyof F, MayMiss<F>>]: Read<F[Name]> } & { [Name in MayMiss<F>]?: Read<F[Name]> }
>;

export const record =
  <F extends Readers>(fields: F): Reader<Fields<F>> =>
  (value) => {
    // typeof gives 'object' for null and arrays too, so both need a test of their own.
    if (typeof value !== 'object' || value === null || Array.isArray(value)) throw new Misfit();
    const given = value as Record<string, unknown>;
    const read = Object.entries(fields).map(([name, reader]) => [name, reader(given[name])] as const);
    // A part read as undefined leaves no key, as MayMiss promises: { a: undefined } read with
    // optional(flag) gives {}.
    return Object.fromEntries(read.filter(([, part]) => part !== undefined)) as Fields<F>;
  };
