import * as v from 'valibot';
import { lineName, sentLine } from '../../dub-line.ts';
import { type DubIntake, fitOptions, type FittedLines, type QcAnswer, timings } from '../../dubbing.ts';
import { flag, integer, number, oneOf, optional, text } from '../../fields.ts';
import { type Bytes, gives, route } from '../../route.ts';

/** A line that came out too long or too short. */
const misfit = /* @__PURE__ */ v.object({
  id: text,
  text,
  source_text: optional(text),
  context_before: optional(text),
  context_after: optional(text),
  slot_seconds: number,
  measured_seconds: number,
});

export const fit = route('POST /dub/agent-fit', {
  summary: 'Have a language model rewrite lines that do not fit their time',
  guests: true,
  json: { segments: v.array(misfit), target_lang: text, translation_instructions: optional(text) },
  gives: gives<FittedLines>(),
});

export const verify = route('POST /dub/qc/{id}', {
  summary: 'Listen to a dub again and compare it with its text',
  guests: true,
  query: { lang: text },
  gives: gives<QcAnswer>(),
});

export const generate = route('POST /dub/generate/{id}', {
  summary: 'Speak the lines of a dub',
  guests: true,
  json: {
    segments: v.array(sentLine),
    /** The names of the lines, in their order. */
    segment_ids: optional(v.array(lineName)),
    /** Only these are spoken anew; without it all are. */
    regen_only: optional(v.array(lineName)),
    language: text,
    language_code: text,
    num_step: optional(integer),
    guidance_scale: optional(number),
    speed: optional(number),
    instruct: optional(text),
    timing_strategy: optional(oneOf(...timings)),
    fit_options: optional(fitOptions),
    voice_match: optional(oneOf('per_line', 'consistent')),
    /** For backends that can speak faster and worse. */
    preview: optional(flag),
  },
  gives: gives<Pick<DubIntake, 'task_id'>>(),
});

export const preview = route('POST /dub/preview-segment/{id}', {
  summary: 'Hear one line before the dub is made',
  guests: true,
  json: {
    segment_id: text,
    text,
    language: text,
    instruct: optional(text),
    profile_id: optional(text),
    speed: optional(number),
    duration: optional(number),
  },
  gives: gives<Bytes>(),
});
