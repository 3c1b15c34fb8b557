import * as v from 'valibot';
import { clamp } from '#shared/utils/clamp.ts';
import { sparse } from '#shared/utils/stored.ts';
import { type FitOptions, fitOptions, type speechManner, timings } from '#shared/wire/dubbing.ts';
import type { ValuesOf } from '#shared/wire/fields.ts';

/** In the order in which they came: names of clips follow from it. */
const fitChoices = sparse(fitOptions.entries) as v.GenericSchema<unknown, FitOptions>;

/** How all lines of a dub are spoken, but for what a line has of its own. */
export const manner = {
  speed: v.number(),
  instruct: v.string(),
  timing: v.picklist(timings),
  fit: fitChoices,
  match: v.picklist(['per_line', 'consistent']),
  steps: v.optional(v.number()),
  guidance: v.number(),
};
export type Manner = v.InferOutput<v.ObjectSchema<typeof manner, undefined>>;

export const mannerOf = (wish: ValuesOf<typeof speechManner>): Manner => ({
  speed: clamp(wish.speed ?? 1, 0.25, 4),
  instruct: wish.instruct ?? '',
  timing: wish.timing_strategy ?? 'strict_slot',
  fit: v.parse(fitChoices, wish.fit_options ?? {}),
  match: wish.voice_match ?? 'per_line',
  steps: wish.num_step && clamp(wish.num_step, 1, 128),
  guidance: clamp(wish.guidance_scale ?? 2, 0, 6),
});
