import { kept } from './fields.ts';

/** In bytes: what the backend takes in, and what it packs. */
export const LARGEST_BUNDLE = 1_082_130_432;
/** In bytes. A long book is in it up to three times: as it was read in, written and spoken. */
export const LARGEST_MANIFEST = 64 * 2 ** 20;
/** The names of its voices still join it. */
export const LARGEST_DRAFT = /* @__PURE__ */ LARGEST_MANIFEST - 2 ** 20;

/** A story or an audiobook, which only the page keeps. */
export const packedBook = /* @__PURE__ */ kept<{ name: string; draft: object; [more: string]: unknown }>();
