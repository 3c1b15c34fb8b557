import * as v from 'valibot';
import { isRecord } from './parse-record.ts';

const text = /* @__PURE__ */ v.string();
const count = /* @__PURE__ */ v.pipe(v.number(), v.safeInteger(), v.minValue(0));
/** As far as books are spoken. */
const speed = /* @__PURE__ */ v.pipe(v.number(), v.minValue(0.25), v.maxValue(4));
/** By the names of characters: `v.record` would pass over one that is called "constructor". */
const texts = /* @__PURE__ */ v.custom<Record<string, string>>(
  (value) => isRecord(value) && Object.values(value).every((one) => typeof one === 'string'),
);

/* @__NO_SIDE_EFFECTS__ */
const withOwnIds = <const Item extends v.GenericSchema<{ id: string }>>(item: Item) =>
  v.pipe(
    v.array(item),
    v.check((items) => new Set(items.map(({ id }) => id)).size === items.length),
  );

const draft = /* @__PURE__ */ v.looseObject({
  script: text,
  lines: /* @__PURE__ */ withOwnIds(
    v.looseObject({
      id: text,
      text,
      profileId: v.nullish(text),
      character: v.nullish(text),
      speed: v.nullish(speed),
    }),
  ),
  cast: /* @__PURE__ */ withOwnIds(v.looseObject({ id: text, name: text, profileId: v.nullish(text) })),
  importText: v.optional(text),
  title: v.optional(text),
  language: v.optional(text),
  output: v.optional(text),
  outputScript: v.optional(text),
  outputMark: v.optional(text),
  voice: v.nullish(text),
  globalSpeed: v.optional(speed),
  voiceCast: v.optional(texts),
  outputChapters: v.optional(v.array(v.looseObject({ title: text, status: text }))),
  overrides: v.optional(
    v.objectWithRest(
      {
        emoText: v.nullish(text),
        postprocess: v.nullish(v.boolean()),
        varyRepeats: v.nullish(v.boolean()),
        trimEdges: v.nullish(v.boolean()),
      },
      v.nullish(v.pipe(v.number(), v.finite())),
    ),
  ),
  format: v.optional(v.picklist(['mp3', 'm4b'])),
  outputCachedChapters: v.optional(count),
  outputFailedChapters: v.optional(count),
});

/** Whether a story or an audiobook that came from somebody else can be worked with. Both sides ask before they keep any of it. */
export const isSoundDraft = (value: unknown): value is v.InferInput<typeof draft> => v.is(draft, value);
