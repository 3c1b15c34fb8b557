export interface TranscriptionSegment {
  /** In seconds. */
  start: number;
  end: number;
  text: string;
  speaker?: string;
}

/** What the speech backend answers with. */
export interface TranscriptionResult {
  text?: string;
  /** The same, cleaned up by a language model. */
  refined_text?: string;
  language?: string;
  duration_s?: number;
  segments?: TranscriptionSegment[];
  speakers?: string[];
  /** Only a draft: what understands speech here gets many words wrong. */
  rough?: boolean;
}

export interface TranscriptionAnswer extends TranscriptionResult {
  /** The speakers could not be told apart; the words are good all the same. */
  diarization_error?: unknown;
  /** Somebody speaks, and the model could not make words of it. */
  model_silent?: boolean;
}
