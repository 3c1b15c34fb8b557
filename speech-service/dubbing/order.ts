import * as v from 'valibot';
import { growing } from '#shared/utils/stored.ts';
import { keptLines } from './line.ts';
import { manner } from './manner.ts';

/** What is to be spoken, and how. */
const keptOrder = growing({
  lines: keptLines,
  /**
   * Only these are spoken anew, if they are named, with those that have no sound yet, or that another project of the film
   * has had spoken otherwise.
   */
  only: v.nullable(v.array(v.string())),
  /** What their project has heard of the lines. */
  heard: v.optional(v.record(v.string(), v.string())),
  /** The language by its name, and by the code that its track is called. */
  language: v.string(),
  code: v.string(),
  /** As its track has it. */
  recorded: v.optional(v.boolean()),
  ...manner,
});
export type KeptOrder = v.InferOutput<typeof keptOrder>;
export type Order = Omit<KeptOrder, 'recorded'>;

export const ORDER = { name: 'order.json', form: keptOrder };
