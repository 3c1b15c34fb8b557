import type { Fields } from './fields.ts';
import type { Given, Typed } from './route.ts';

/** One conversation that can be held with the speech backend. Either side may also send sound, as it is. */
export interface SocketRow<Told = unknown> {
  readonly path: `/ws/${string}`;
  /** What follows the question mark. */
  readonly query?: Fields;
  /** The one message, in JSON, with which the page begins. */
  readonly wish?: Fields;
  /** What the backend says, in JSON. */
  readonly tells: Typed<Told>;
}

/* @__NO_SIDE_EFFECTS__ */
export const socket = <const P extends SocketRow['path'], const R extends Omit<SocketRow, 'path'>>(
  path: P,
  about: R,
): R & { readonly path: P } => ({ path, ...about });

export type ToldOn<Row> = Row extends { readonly tells: Typed<infer Told> } ? Told : never;
export type WishOn<Row> = Row extends { readonly wish: infer F } ? Given<F> : never;
