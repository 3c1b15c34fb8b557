/*
 * Joins the rows that describe routes with the functions that handle them, and yields `Route`
 * objects. The types tie a handler to its own row: path, query and body types come from there, and
 * an answer field that the row lacks fails to compile. At run time `place` is split at the space
 * into method and path.
 */
import type { AnswerOf, BodyOf, PathOf, QueryOf, RouteRow } from '#shared/wire/route.ts';
import type { UnknownTo } from '#shared/wire/unknown-fields.ts';
import { readQuery } from './read-values.ts';
import type { Reply } from './reply.ts';
import type { Call, Route } from './route.ts';

type Rows = Readonly<Record<string, RouteRow>>;

/** A call of one route, with what its row says of path and address. */
type CallOf<Row> = Omit<Call, 'params'> & { readonly params: PathOf<Row>; readonly query: QueryOf<Row> };

type Answer<Row> = AnswerOf<Row> | Reply<AnswerOf<Row>>;
type Handler<Row> = (call: CallOf<Row>, body: BodyOf<Row>) => Answer<Row> | Promise<Answer<Row>>;
type Handlers<T> = { readonly [Name in keyof T]: Handler<T[Name]> };

type ContentOf<Result> = Result extends Reply<infer Content> ? Content : Result;
/**
 * Intersected with the handlers. `unknown` leaves a handler's type as it is; an extra field in its
 * result demands a property that the handler doesn't have, so the compiler error names the field.
 * The tuple around `never` keeps the conditional type from distributing over it.
 */
type Exactly<T extends Rows, H> = {
  readonly [Name in keyof H]: H[Name] extends (...args: never[]) => infer Result
    ? [UnknownTo<ContentOf<Awaited<Result>>, AnswerOf<T[Name & keyof T]>>] extends [never]
      ? unknown
      : {
          'this field is not in the row of the route': UnknownTo<
            ContentOf<Awaited<Result>>,
            AnswerOf<T[Name & keyof T]>
          >;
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
      // Query values that don't fit are dropped rather than refused, and a `text` body reaches the
      // handler as the bare value of its `text` field.
      handle: (call, values) =>
        handle({ ...call, query: readQuery(query, call.query) }, body?.kind === 'text' ? values['text'] : values),
    };
  });
