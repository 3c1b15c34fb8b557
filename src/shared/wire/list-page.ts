import { integer, optional } from './fields.ts';

/** A part of a long list of the backend. */
export interface ListPage<Item> {
  items: Item[];
  offset: number;
  total: number;
}

/** By which a part is asked for. */
export const pagePlace = { offset: /* @__PURE__ */ optional(integer), limit: /* @__PURE__ */ optional(integer) };
