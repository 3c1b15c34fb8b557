import * as v from 'valibot';
import type { DubSegment, TranslationPlan } from './dub-line.ts';
import { flag, integer, kept, lenient, number, oneOf, optional, text } from './fields.ts';

/** What happens to a line whose speech doesn't last as long as its place in the film. */
export const timings = ['strict_slot', 'concise', 'smart_fit', 'stretch_video'] as const;
export type TimingStrategy = (typeof timings)[number];

/** How far Smart fit may go. What is missing is the usual. */
export const fitOptions = /* @__PURE__ */ v.object({
  allow_video_retime: lenient(flag),
  /** Silence to keep before the next line. */
  gap_guard_s: lenient(number),
  min_audio_rate: lenient(number),
  /** The fastest speech before the picture is slowed down as well. */
  max_audio_only_rate: lenient(number),
  /** The fastest speech at all. */
  audio_rate_cap: lenient(number),
  video_slow_cap: lenient(number),
});
export type FitOptions = v.InferOutput<typeof fitOptions>;

/** How all lines of a dub are spoken, but for what a line has of its own. */
export const speechManner = {
  num_step: /* @__PURE__ */ optional(integer),
  guidance_scale: /* @__PURE__ */ optional(number),
  speed: /* @__PURE__ */ optional(number),
  instruct: /* @__PURE__ */ optional(text),
  timing_strategy: /* @__PURE__ */ optional(oneOf(...timings)),
  fit_options: /* @__PURE__ */ optional(kept<FitOptions>()),
  voice_match: /* @__PURE__ */ optional(oneOf('per_line', 'consistent')),
};

/** Where a speaker of the film is heard, whose voice may still have to be learnt there. */
export const heard = /* @__PURE__ */ optional(v.array(v.object({ start: number, end: number })));

/** A line that is to be translated. */
export const sourceLine = /* @__PURE__ */ v.object({
  id: text,
  text,
  direction: lenient(text),
  start: lenient(number),
  end: lenient(number),
  /** How much time there is to say it. */
  slot_seconds: lenient(number),
});
export type SourceLine = v.InferInput<typeof sourceLine>;

/** A line that came out too long or too short. */
export const misfit = /* @__PURE__ */ v.object({
  id: text,
  text,
  source_text: lenient(text),
  context_before: lenient(text),
  context_after: lenient(text),
  slot_seconds: number,
  measured_seconds: number,
});
export type Misfit = v.InferInput<typeof misfit>;

export interface DubQcResult {
  /** The line's id or, where no line has it, its position. */
  seg_id: string | number;
  drift?: number;
  flagged?: boolean;
  recognized_text?: string;
  measured_start?: number | null;
  measured_end?: number | null;
}

export interface QcAnswer {
  segments: DubQcResult[];
  flagged_count: number;
  total: number;
}

export interface LanguagePair {
  source_lang: string;
  target_lang: string;
  installed: boolean;
}

/** What the backend has heard in a film. */
export interface DubOnsets {
  /** Where somebody begins to speak, in seconds and in order. */
  onsets: readonly number[];
  /** How loud it is, evenly along the film. */
  peaks: readonly number[];
  /** What was listened to. */
  source?: string;
}

/** A film of the demo, in one language. */
export interface DemoFilm {
  code: string;
  label: string;
  /** The name of its file. */
  video: string;
  /** What is said in it. */
  script: string;
  dir?: 'ltr' | 'rtl';
}

export interface DemoManifest {
  source: DemoFilm;
  dubbed: DemoFilm[];
}

export interface FitRow {
  id: string;
  text: string;
  changed: boolean;
  error?: string | null;
}

/** How a line is spoken in the source. */
export interface MirroredLine {
  id: string;
  direction: string;
  /** False for one that is too short or too quiet to tell. */
  measured: boolean;
}

export interface MirrorAnswer {
  segments: MirroredLine[];
  source: string;
}

export interface CaptionAnswer extends DubLines {
  source_lang: string;
  caption_lang: string;
}

/** One line of a translator's answer. */
export interface TranslationAnswerRow {
  id: string;
  text?: string | null;
  error?: string | null;
  degraded?: string | null;
  literal?: string | null;
  critique?: string | null;
  /** How long it takes to say, as a share of its time. */
  rate_ratio?: number | null;
  rate_error?: string | null;
  plan?: TranslationPlan | null;
}

export interface TranslateAnswer {
  translated: TranslationAnswerRow[];
  cinematic_skipped?: string;
  dialect?: string;
  dialect_applied?: boolean;
  dialect_used?: string;
}

/** Words that are always translated the same way in a dub. */
export interface GlossaryTerm {
  id: string;
  source: string;
  target: string;
  note?: string | null;
  /** It was found in the lines. */
  auto?: boolean;
  target_lang?: string | null;
}

/** What an intake is answered with: the ids by which to follow it. */
export interface DubIntake {
  job_id: string;
  task_id: string;
}

export interface DubLines {
  segments: DubSegment[];
}

/** How many lines of a subtitle file were taken, and how many were left out or changed, each for its reason. */
export interface ImportStats {
  imported: number;
  skipped_malformed: number;
  dropped_overlap: number;
  clamped_to_duration: number;
  /** They begin when the film is over. */
  dropped_after_end: number;
}

export interface ImportedSubtitles extends DubLines {
  /** With how much speech of the film has no line. */
  stats: ImportStats & { seconds_without_line?: number };
  /** That of the film, where it is known. */
  source_lang?: string;
}

export interface FittedLines {
  segments: FitRow[];
}

/** The lines of subtitles that were pasted. */
export interface PastedLines {
  segments: Pick<DubSegment, 'start' | 'end' | 'text'>[];
}

export interface LanguagePairs {
  pairs?: LanguagePair[];
}

export interface FoundTerms {
  terms?: GlossaryTerm[];
  inserted?: number;
}

/** The ids of the lines that would be heard otherwise than before, and of the others. */
export interface LineChanges {
  stale: readonly string[];
  fresh: readonly string[];
  /** Those that are still heard, and aren't among the lines any more. */
  removed?: readonly string[];
}
