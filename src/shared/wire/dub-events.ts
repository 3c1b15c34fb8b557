import type { DubFit, DubSegment } from './dub-line.ts';

type Progress<Stage extends string> = {
  type: Stage;
  /** From 0 to 100. */
  percent: number;
};

/** How a film is brought in and made ready to be listened to. Times are seconds. */
export type PreparationEvent =
  | Progress<'download' | 'extract' | 'demucs'>
  | { type: 'extract_done'; duration: number }
  /** What sounds behind the speech is there, or was there already. */
  | { type: 'demucs_done' | 'cached'; has_bg: boolean | undefined; duration: number | undefined }
  /**
   * With the languages of the captions that came with a link. `full_duration`: how long the file says it is, where it was
   * cut off before that.
   */
  | { type: 'ready'; duration: number | undefined; youtube_subs?: string[]; full_duration?: number };

/** The words of a film, and who speaks them. */
export type Transcript = {
  type: 'final';
  segments: DubSegment[];
  /** The own voice of each speaker. */
  cast_sources: Record<string, { profile_id: string }>;
  /** The same by older backends. */
  speaker_clones?: Record<string, unknown>;
  /** Empty where nobody knows it. */
  source_lang: string;
  /** The words are only a draft, of which many are wrong. */
  rough?: boolean;
};

export type TranscriptWarning = {
  type: 'warning';
  detail?: string;
  /** Those whose own voice could not be learnt. */
  fallback_speakers?: string[];
};

export type TranscriptionEvent = Progress<'progress'> | TranscriptWarning | Transcript | { type: 'done' };

/** A dub in one language, with what became of each line, in their order. */
export type SpokenDub = {
  type: 'done';
  language_code: string;
  /** The languages that are spoken now. */
  tracks: string[];
  /** How long each line came out, as a share of its time. */
  sync_scores: number[];
  fit_status: DubFit[];
  /** By the line: what it was made from. */
  seg_hashes: Record<string, string>;
};

export type SpeechEvent = (Progress<'progress'> & { current: number; total: number; segment_id: string }) | SpokenDub;
