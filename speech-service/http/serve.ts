import type { AnswerOf, BodyOf, PathOf, QueryOf, RouteRow } from '#shared/wire/route.ts';
import type { NamesOf } from '#shared/wire/unchecked.ts';
import { readQuery } from './read-values.ts';
import type { Reply } from './reply.ts';
import type { Call, Route } from './route.ts';

type Rows = Readonly<Record<string, RouteRow>>;

/** A call of one route, with what its row says of path and address. */
type CallOf<Row> = Omit<Call, 'params'> & { readonly params: PathOf<Row>; readonly query: QueryOf<Row> };

type Answer<Row> = AnswerOf<Row> | Reply<AnswerOf<Row>>;
type Handler<Row> = (call: CallOf<Row>, body: BodyOf<Row>) => Answer<Row> | Promise<Answer<Row>>;
type Handlers<T> = { readonly [Name in keyof T]: Handler<T[Name]> };

type Plain = string | number | boolean | bigint | symbol | null | undefined;
type ItemOf<T> = T extends readonly (infer Item)[] ? Item : never;
type Inside<T, Name> = T extends T ? (Name extends keyof T ? T[Name] : never) : never;

/** The fields of an answer, at any depth, of which its row knows nothing: a page would look for them elsewhere. */
type Unknown<Given, Wanted> = unknown extends Wanted
  ? never
  : Given extends Plain
    ? never
    : Given extends readonly (infer One)[]
      ? Unknown<One, ItemOf<NonNullable<Wanted>>>
      : string extends keyof Given | NamesOf<NonNullable<Wanted>>
        ? never
        : {
            [Name in keyof Given & string]: Name extends NamesOf<NonNullable<Wanted>>
              ? Unknown<Given[Name], Inside<NonNullable<Wanted>, Name>>
              : Name;
          }[keyof Given & string];

type ContentOf<Result> = Result extends Reply<infer Content> ? Content : Result;
type Exactly<T extends Rows, H> = {
  readonly [Name in keyof H]: H[Name] extends (...args: never[]) => infer Result
    ? [Unknown<ContentOf<Awaited<Result>>, AnswerOf<T[Name & keyof T]>>] extends [never]
      ? unknown
      : {
          'this field is not in the row of the route': Unknown<ContentOf<Awaited<Result>>, AnswerOf<T[Name & keyof T]>>;
        }
    : never;
};

const KINDS = ['json', 'form', 'file', 'text'] as const;

function bodyOf(row: RouteRow): Route['body'] {
  for (const kind of KINDS) {
    const fields = (row as Partial<Record<typeof kind, never>>)[kind];
    if (fields) return { kind, fields, ...(row.largest && { largest: row.largest }) };
  }
  return undefined;
}

/** Gives each route of a file of `shared/wire/routes` its handler, by the same name. */
export const serve = <const T extends Rows, H extends Handlers<T>>(rows: T, handlers: H & Exactly<T, H>): Route[] =>
  Object.entries(rows).map(([name, row]) => {
    const { place, summary, guests, query = {} } = row;
    const [method = '', path = ''] = place.split(' ');
    const body = bodyOf(row);
    const handle = handlers[name as keyof H] as unknown as (call: object, body: unknown) => unknown;
    return {
      method,
      path,
      summary,
      ...(guests && { guests }),
      query,
      ...(body && { body }),
      handle: (call, values) =>
        handle({ ...call, query: readQuery(query, call.query) }, body?.kind === 'text' ? values['text'] : values),
    };
  });
