export type BatchStatus = 'queued' | 'running' | 'done' | 'failed' | 'cancelled';
export type BatchStage = 'extract' | 'transcribe' | 'translate' | 'generate' | 'mix' | 'done';

export interface BatchProgress {
  stage: BatchStage;
  /** The language that is being made, once there is one. */
  current_lang?: string;
  current_segment?: number;
  total_segments?: number;
  /** Of the whole job, from 0 to 100. */
  percent: number;
}

/** What a job lacks, and another try needs first. */
export type BatchSetup =
  | { kind: 'argos_packs'; source_lang: string; target_langs: readonly string[] }
  | { kind: 'model_licence_required'; models: readonly unknown[] };

/** One film of many that the backend dubs by itself, into each of its languages. Times are seconds. */
export interface BatchJob {
  id: string;
  filename: string;
  status: BatchStatus;
  created_at: number;
  started_at?: number | null;
  finished_at?: number | null;
  /** Codes of the languages to make. */
  langs: readonly string[];
  progress?: BatchProgress | null;
  /** Has the code of each language that is finished. */
  outputs?: Readonly<Record<string, unknown>> | null;
  error?: string | null;
  code?: string | null;
  docs_topic?: string | null;
  setup_required?: BatchSetup | null;
  /** Codes of the languages that nothing here translates into: only without them can another try succeed. */
  unreachable_langs?: readonly string[] | null;
  /** False while it can't be tried again yet. */
  retry_ready?: boolean | null;
  /** The chosen voice was deleted: the next try needs another one. */
  voice_gone?: boolean | null;
}
