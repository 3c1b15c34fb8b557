import * as v from 'valibot';
import { flag, integer, lenient, number, oneOf, optional, text, textsByName, type ValuesOf } from './fields.ts';

/** How a book is read, whatever is bound of it. */
export const reading = {
  /** A saved voice. */
  default_voice: /* @__PURE__ */ optional(text),
  /** Saved voices by the names that the text calls them. */
  voice_map: /* @__PURE__ */ optional(textsByName),
  language: /* @__PURE__ */ optional(text),
  num_step: /* @__PURE__ */ optional(integer),
  guidance_scale: /* @__PURE__ */ optional(number),
  position_temperature: /* @__PURE__ */ optional(number),
  class_temperature: /* @__PURE__ */ optional(number),
  postprocess_output: /* @__PURE__ */ optional(flag),
  seed: /* @__PURE__ */ optional(integer),
  vary_repeats: /* @__PURE__ */ optional(flag),
  emo_text: /* @__PURE__ */ optional(text),
  emo_alpha: /* @__PURE__ */ optional(number),
  line_gap_ms: /* @__PURE__ */ optional(number),
  paragraph_gap_ms: /* @__PURE__ */ optional(number),
  trim_edges: /* @__PURE__ */ optional(flag),
};
export type Reading = ValuesOf<typeof reading>;

/** A year may come as a number. */
const detail = /* @__PURE__ */ lenient(v.pipe(v.union([v.string(), v.number()]), v.transform(String), v.trim()));

/** What the file says of its book. */
const details = /* @__PURE__ */ v.object({
  title: detail,
  author: detail,
  narrator: detail,
  year: detail,
  genre: detail,
  description: detail,
});
export type BookDetails = v.InferOutput<typeof details>;

/** The file that the chapters become. */
export const binding = {
  format: /* @__PURE__ */ optional(oneOf('m4b', 'mp3')),
  metadata: /* @__PURE__ */ optional(details),
  loudness: /* @__PURE__ */ optional(oneOf('off', 'acx', 'podcast')),
  /** As it was called when it was stored. */
  cover_path: /* @__PURE__ */ optional(text),
};
export type BindingWish = ValuesOf<typeof binding>;

/** A stretch of speech by one voice, or a silence. */
const span = /* @__PURE__ */ v.object({
  /** The name or id of a voice; without it the default one. */
  voice_id: lenient(text),
  /** Empty in a silence. */
  text,
  pause_ms_after: optional(v.pipe(v.number(), v.minValue(0))),
  /** Without it the engine's own. */
  speed: lenient(v.pipe(v.number(), v.gtValue(0))),
  join: lenient(oneOf('paragraph', 'continue')),
  emotion: lenient(text),
});

/** The chapters of a story, as the page has cut them. */
export const chapters = /* @__PURE__ */ v.array(v.object({ title: lenient(text), spans: v.array(span) }));
export type SentChapters = v.InferOutput<typeof chapters>;
