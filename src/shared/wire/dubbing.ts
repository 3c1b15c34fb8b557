/** Who speaks a line, and how. A merged line keeps these for each of its parts. */
export interface Attribution {
  speaker_id?: string;
  /** A saved voice, "auto:…" for the speaker's own, "preset:…" for a ready-made one; without it the session's default. */
  profile_id?: string;
  direction?: string;
  /** 1 leaves the loudness as it is. */
  gain?: number;
  /** Another language than the session's. */
  target_lang?: string;
}

/** One speaker's stretch of a merged line's text, in UTF-16 code units. */
export interface MergePart extends Attribution {
  textStart: number;
  /** The first offset behind it. */
  textEnd: number;
}

/** The words of a caption or subtitle as they were imported. */
export interface ImportedCue {
  id: string;
  text: string;
}

/** How long a translated line would take to say, against the time there is. */
export interface TranslationPlan {
  status?: string;
  est_dur_s?: number;
  available_s?: number;
  est_overrun_s?: number;
  /** A shorter wording. */
  suggested_text?: string;
}

/** One line of a dub. Fields that the backend adds of its own are carried along. Times are seconds of the source. */
export interface DubSegment extends Attribution {
  id: string;
  start: number;
  end: number;
  /** Before it was first resized. */
  original_duration?: number;
  /** What is shown and spoken: the translation into the session's language, or else the source's words. */
  text: string;
  text_original?: string;
  translations?: Record<string, string>;
  translate_errors?: Record<string, string>;
  translate_error?: string;
  translate_degraded?: string;
  translation_skipped?: boolean;
  /** The languages in which the line may keep its source's words. */
  skipped_langs?: string[];
  plan?: TranslationPlan;
  /** The language of `text`, where an agent wrote it. */
  agent_generated_lang?: string;
  agent_generated_langs?: string[];
  instruct?: string;
  speed?: number;
  effect_preset?: string;
  merge_parts?: MergePart[];
  /** The same in offsets of `text_original`. */
  merge_parts_original?: MergePart[];
  webvtt_source?: ImportedCue;
  srt_source?: ImportedCue;
  /** The imported cue whose exact words the line still has. */
  cue_source_id?: string;
  qc_drift?: number;
  qc_flagged?: boolean;
  qc_recognized?: string;
  qc_measured_start?: number;
  qc_measured_end?: number;
  /** How long the spoken line is, as a share of its time. */
  sync_ratio?: number;
  fit_status?: { status?: string; overflow_s?: number };
  /** What else is known of the line in languages that don't show, such as `plan` and `fit_status`. */
  findings_by_lang?: Record<string, Partial<DubSegment>>;
  [field: string]: unknown;
}

/** What happens to a line whose speech doesn't last as long as its place in the film. */
export type TimingStrategy = 'concise' | 'smart_fit' | 'stretch_video' | 'strict_slot';

/** How far Smart fit may go. What is missing is the usual. */
export interface FitOptions {
  allow_video_retime?: boolean;
  /** Silence to keep before the next line. */
  gap_guard_s?: number;
  min_audio_rate?: number;
  /** The fastest speech before the picture is slowed down as well. */
  max_audio_only_rate?: number;
  /** The fastest speech at all. */
  audio_rate_cap?: number;
  video_slow_cap?: number;
}
