import type { TimeStamp } from './time-stamp.ts';

/** One entry of the backend's history. Older entries lack some fields. */
export interface HistoryTake {
  id: string;
  text: string;
  /** "clone", "design", "convert" or another word; takes without one are clones. */
  mode?: string | null;
  /** Empty: the engine chose. */
  language?: string | null;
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
