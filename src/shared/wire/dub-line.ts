import * as v from 'valibot';
import { optional, text, toNumber } from './fields.ts';

/** Unlike those of forms, these never come as text. */
const amount = /* @__PURE__ */ v.pipe(v.number(), v.finite());
const flag = /* @__PURE__ */ v.boolean();
const texts = /* @__PURE__ */ v.array(text);
/** By the code of a language. */
const textByLanguage = /* @__PURE__ */ v.record(text, text);

/** Who speaks a line, and how. A merged line keeps these for each of its parts. */
const attribution = {
  speaker_id: /* @__PURE__ */ optional(text),
  /** A saved voice, "auto:…" for the speaker's own, "preset:…" for a ready-made one; without it the session's default. */
  profile_id: /* @__PURE__ */ optional(text),
  direction: /* @__PURE__ */ optional(text),
  /** 1 leaves the loudness as it is. */
  gain: /* @__PURE__ */ optional(amount),
  /** Another language than the session's. */
  target_lang: /* @__PURE__ */ optional(text),
};
export type Attribution = v.InferOutput<v.ObjectSchema<typeof attribution, undefined>>;

/** One speaker's stretch of a merged line's text, in UTF-16 code units. */
const mergePart = /* @__PURE__ */ v.object({
  ...attribution,
  textStart: amount,
  /** The first offset behind it. */
  textEnd: amount,
});
export type MergePart = v.InferOutput<typeof mergePart>;

/** The words of a caption or subtitle as they were imported. */
const importedCue = /* @__PURE__ */ v.object({ id: text, text });
export type ImportedCue = v.InferOutput<typeof importedCue>;

/** How long a translated line would take to say, against the time there is. */
const translationPlan = /* @__PURE__ */ v.object({
  status: optional(text),
  est_dur_s: optional(amount),
  available_s: optional(amount),
  est_overrun_s: optional(amount),
  /** A shorter wording. */
  suggested_text: optional(text),
});
export type TranslationPlan = v.InferOutput<typeof translationPlan>;

/** How the spoken line fits its time. */
const dubFit = /* @__PURE__ */ v.object({
  /** "overflows": its end is cut off; "hurried": it is spoken so fast that one hears it. */
  status: optional(text),
  overflow_s: optional(amount),
  /** How long it takes at its own pace, and as it is spoken. */
  natural_s: optional(amount),
  spoken_s: optional(amount),
});
export type DubFit = v.InferOutput<typeof dubFit>;

const facts = {
  ...attribution,
  start: amount,
  end: amount,
  /** Before it was first resized. */
  original_duration: /* @__PURE__ */ optional(amount),
  /** What is shown and spoken: the translation into the session's language, or else the source's words. */
  text,
  text_original: /* @__PURE__ */ optional(text),
  translations: /* @__PURE__ */ optional(textByLanguage),
  translate_errors: /* @__PURE__ */ optional(textByLanguage),
  translate_error: /* @__PURE__ */ optional(text),
  translate_degraded: /* @__PURE__ */ optional(text),
  translation_skipped: /* @__PURE__ */ optional(flag),
  /** The languages in which the line may keep its source's words. */
  skipped_langs: /* @__PURE__ */ optional(texts),
  plan: /* @__PURE__ */ optional(translationPlan),
  /** Somebody has written the translation. */
  text_edited: /* @__PURE__ */ optional(flag),
  /** The language of `text`, where an agent wrote it. */
  agent_generated_lang: /* @__PURE__ */ optional(text),
  agent_generated_langs: /* @__PURE__ */ optional(texts),
  instruct: /* @__PURE__ */ optional(text),
  speed: /* @__PURE__ */ optional(amount),
  effect_preset: /* @__PURE__ */ optional(text),
  merge_parts: /* @__PURE__ */ optional(v.array(mergePart)),
  /** The same in offsets of `text_original`. */
  merge_parts_original: /* @__PURE__ */ optional(v.array(mergePart)),
  webvtt_source: /* @__PURE__ */ optional(importedCue),
  srt_source: /* @__PURE__ */ optional(importedCue),
  /** The imported cue whose exact words the line still has. */
  cue_source_id: /* @__PURE__ */ optional(text),
  qc_drift: /* @__PURE__ */ optional(amount),
  qc_flagged: /* @__PURE__ */ optional(flag),
  qc_recognized: /* @__PURE__ */ optional(text),
  qc_measured_start: /* @__PURE__ */ optional(amount),
  qc_measured_end: /* @__PURE__ */ optional(amount),
  /** How long the spoken line is, as a share of its time. */
  sync_ratio: /* @__PURE__ */ optional(amount),
  fit_status: /* @__PURE__ */ optional(dubFit),
};

/** One line of a dub. Fields that a backend adds of its own are carried along. Times are seconds of the source. */
export const dubSegment = /* @__PURE__ */ v.looseObject({
  id: text,
  ...facts,
  /** What else is known of the line in languages that don't show, such as `plan` and `fit_status`. */
  findings_by_lang: optional(v.record(text, v.partial(v.looseObject(facts)))),
});
export type DubSegment = v.InferOutput<typeof dubSegment>;

/**
 * What the speech of a line is made from. Stored films are spoken anew if it changes: their fingerprints hold on to the order,
 * too.
 */
export const SPEECH_INPUTS = [
  'text',
  'instruct',
  'profile_id',
  'speed',
  'target_lang',
  'direction',
  'effect_preset',
] as const satisfies (keyof DubSegment)[];
export type SpeechInput = (typeof SPEECH_INPUTS)[number];

type LineFields = v.InferInput<v.ObjectSchema<typeof dubSegment.entries, undefined>>;
/** A line on its way to the backend. Whoever writes one keeps to these fields. */
export interface SentLine extends Omit<LineFields, 'id' | 'text'> {
  /** It may also stand beside the lines, and else is their place. */
  id?: string | number | null | undefined;
  /** Not all that is done to a line needs its words. */
  text?: string | null | undefined;
}

/** Undefined when it can't be worked with. Others write numbers as text, and null for what is left out. */
function soundField(form: v.GenericSchema, value: unknown): unknown {
  return [value, toNumber(value)].find((one) => one === null || v.is(form, one));
}

/** A line without the fields that can't be worked with; the same one when all can. Older lines have numbers for ids. */
export function withSoundFields<Line extends Record<string, unknown>>(line: Line): Line {
  const { id: _, ...known } = dubSegment.entries;
  const fields = Object.entries(line).map(
    ([name, value]) =>
      [name, Object.hasOwn(known, name) ? soundField(known[name as keyof typeof known], value) : value] as const,
  );
  return fields.some(([name, value]) => value !== line[name])
    ? (Object.fromEntries(fields.filter(([, value]) => value !== undefined)) as Line)
    : line;
}

/** Whether the lines of a dub that came from somebody else can be worked with. */
export const areSoundLines = (lines: unknown): lines is Record<string, unknown>[] =>
  v.is(v.array(v.record(text, v.unknown())), lines) && lines.every((line) => withSoundFields(line) === line);
