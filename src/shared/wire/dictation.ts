export interface DictationPrefs {
  enabled: boolean;
  /** Of one of the dictation models. */
  model_id: string;
  /** How the shortcut works. */
  mode: 'toggle' | 'hold';
  /** Words that help to recognise the user's. */
  prompt?: string;
}

export interface DictationModel {
  id: string;
  label: string;
  repo_id: string;
  installed: boolean;
  languages?: string;
  tag?: 'offline' | 'streaming';
  size_gb?: number;
  recommended?: boolean;
}

export interface DictationModels {
  /** The engine that runs them is there. */
  engine_available: boolean;
  models: DictationModel[];
}

export interface RefineStatus {
  ok?: boolean;
  reason?: string;
}

/** What dictated text goes through before it is typed. */
export interface Refinement {
  auto: boolean;
  smart_cleanup: boolean;
  self_correction: boolean;
  preserve_technical: boolean;
  spoken_punctuation: boolean;
  /** A language model is set up; whether it answers shows only when it is asked. */
  llm_ready: boolean;
  last_refine_status?: RefineStatus | null;
}

/** Whether speech can be recognised. */
export interface RecognitionReadiness {
  ready?: boolean;
  /** What is there understands English alone, and gives only a draft of it. */
  rough?: boolean;
  /** The model that should do it, and can't: a file of it is damaged. */
  damaged_model?: string;
}

/** A dictation to try, with the words that are spoken in it. */
export interface DictationSample {
  id: string;
  /** By its code. */
  language: string;
  text: string;
  /** The name of its file. */
  wav: string;
}
