import type * as v from 'valibot';
import type { Fields, ValuesOf } from './fields.ts';

type Verb = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
type Place = `${Verb} /${string}`;

/** An answer that isn't JSON: a sound, a film, a picture, a text. */
export interface Bytes {
  readonly answers: 'bytes';
}

/** A job, followed event by event until its last one. */
export interface Events<Event> {
  readonly answers: 'events';
  readonly event?: Event;
}

/** Names a type for the check of types alone; there is nothing of it when the program runs. */
export interface Typed<T> {
  readonly answer?: T;
}

/* @__NO_SIDE_EFFECTS__ */
export const gives = <T>(): Typed<T> => ({});

interface About<Answer> {
  /** What the description of the API says of it. */
  readonly summary: string;
  /** Whether other devices may call it while the studio is shared: never, always, or while they may make phone calls. */
  readonly guests?: true | 'calls';
  /** What follows the question mark. What doesn't fit there counts as left out. */
  readonly query?: Fields;
  readonly gives: Typed<Answer>;
  /** In bytes, where the body may be larger than usual. */
  readonly largest?: number;
}

/** `file` is the body itself, under the one name among the fields; `text` is JSON that the route reads itself. */
type Body =
  | { readonly json: Fields }
  | { readonly form: Fields }
  | { readonly file: Fields }
  | { readonly text: Fields }
  | { readonly json?: never };

/** One thing that the speech backend can be asked for. */
export type RouteRow<Answer = unknown> = About<Answer> & { readonly place: Place } & Body;

/* @__NO_SIDE_EFFECTS__ */
export const route = <const P extends Place, const R extends About<unknown> & Body>(
  place: P,
  about: R,
): R & { readonly place: P } => ({ place, ...about });

export type AnswerOf<Row> = Row extends { readonly gives: Typed<infer Answer> } ? Answer : never;

type NamesIn<Path> = Path extends `${string}{${infer Name}}${infer Rest}` ? Name | NamesIn<Rest> : never;
export type PathOf<Row> = Row extends { readonly place: infer P } ? { readonly [Name in NamesIn<P>]: string } : never;

export type Given<F> = F extends Fields ? v.InferInput<v.ObjectSchema<F, undefined>> : never;
type Read<F> = F extends Fields ? ValuesOf<F> : never;

export type QueryOf<Row> = Row extends { readonly query: infer F } ? Partial<Read<F>> : Record<never, never>;

/** What the handler of a route reads from its body. */
export type BodyOf<Row> = Row extends { readonly json: infer F }
  ? Read<F>
  : Row extends { readonly form: infer F }
    ? Read<F>
    : Row extends { readonly file: infer F }
      ? Read<F>
      : Row extends { readonly text: Fields }
        ? string
        : undefined;

type PathGiven<Row> = keyof PathOf<Row> extends never ? { readonly path?: never } : { readonly path: PathOf<Row> };
type QueryGiven<Row> = Row extends { readonly query: infer F }
  ? Record<never, never> extends Given<F>
    ? { readonly query?: Given<F> }
    : { readonly query: Given<F> }
  : { readonly query?: never };
type BodyGiven<Row> = Row extends { readonly json: infer F }
  ? Record<never, never> extends Given<F>
    ? { readonly json?: Given<F> }
    : { readonly json: Given<F> }
  : Row extends { readonly form: infer F }
    ? { readonly form: Given<F> }
    : Row extends { readonly file: Fields }
      ? { readonly file: Blob }
      : Row extends { readonly text: Fields }
        ? { readonly text: string }
        : Record<never, never>;

export type AddressGiven<Row> = PathGiven<Row> & QueryGiven<Row>;
/** What whoever asks has to say. */
export type AskedOf<Row> = AddressGiven<Row> & BodyGiven<Row>;

/** For arguments that may be left out when nothing in them has to be there. */
export type Maybe<T> = Record<never, never> extends T ? [given?: T] : [given: T];
