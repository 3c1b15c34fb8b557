import type { TimeStamp } from './time-stamp.ts';

/** One entry of the backend's history. Older entries lack some fields. */
export interface HistoryTake {
  id: string;
  text: string;
  /** "clone", "design", "convert" or another word; takes without one are clones. */
  mode?: string | null;
  /** Empty: the engine chose. */
  language?: string | null;
  /** What was asked for: "Auto" left it to the text. */
  chosen_language?: string | null;
  /** How to speak; for older designed takes the voice's description. */
  instruct?: string | null;
  profile_id?: string | null;
  seed?: number | null;
  created_at?: TimeStamp | null;
  duration_seconds?: number | null;
  generation_time?: number | null;
  /** The file's name in the backend's store. */
  audio_path?: string | null;
  starred?: boolean | null;
  /** Another program had it made. */
  by_program?: boolean | null;
  /** A step of a workflow had it made. */
  by_workflow?: boolean | null;
  /** JSON, as designed. */
  design_recipe?: string | null;
  transcript?: string | null;
  /** Of a conversion: what the recording or film was called, and the film with its new sound, stored like the sound. */
  source_name?: string | null;
  video_path?: string | null;
}

/** What a listener may notice in a take. */
export interface AudioQualityReport {
  /** Not all of the take was looked at, or not every finding is listed. */
  truncated: boolean;
  warnings: AudioWarning[];
}

export interface AudioWarning {
  start: number;
  end: number;
  kind: 'empty' | 'silence' | 'quiet' | 'loud' | 'clipping' | 'invalid';
}

export interface ConversionResult {
  id: string;
  /** A path of the backend, below /audio/. */
  audio_url: string;
  /** The film with its new sound, when a film was given. */
  video_url?: string;
  notes?: ('no_separation' | 'no_background' | 'audio_only' | 'not_understood')[];
  /** Goes with the note "no_background". */
  message?: string;
  /** What is said in the recording. */
  text?: string;
}

/** What the backend tells of its sound effects; limits may be missing. */
export interface SfxStatus {
  /** A sound can be made now. */
  available: boolean;
  /** The machine can do it at all. */
  supported: boolean;
  installed: boolean;
  reason_code?: string | null;
  default_seconds?: number;
  min_seconds?: number;
  max_seconds?: number;
  max_prompt_chars?: number;
  download_bytes?: number;
  license?: string;
}

export interface SfxResult {
  id: string;
  /** A path of the backend. */
  audio_url: string;
  /** The names of what is heard in it, from a backend that puts it together of sounds. */
  sounds?: string[];
  /** Parts of the description that such a backend has no sound for. */
  left_out?: string[];
}

/** Limits in force on this backend, by the same names; a processor-only one adds its own ceiling. */
export interface GenerateBudgetReport {
  modelLoad?: unknown;
  queueWait?: unknown;
  executionBase?: unknown;
  progressExtensionCap?: unknown;
  cpuAutoCeiling?: unknown;
}
