import type { LicenceAcceptance, LicenceInfo } from './model-terms.ts';

/** What models are for, in the order in which every list shows it. */
export const modelFamilies = ['tts', 'asr', 'dictation', 'diarisation', 'translation', 'llm'] as const;
export type ModelFamily = (typeof modelFamilies)[number];

/** One model that the backend can download. Older backends leave fields out; that means false or none. */
export interface CatalogueModel {
  repo_id: string;
  label: string;
  role: string;
  families?: string[];
  engines?: string[];
  /** Set for a model that serves dictation, and then only that. */
  dictation_id?: string | null;
  /** Of 1024³ bytes each. */
  size_gb?: number;
  size_on_disk_bytes?: number;
  installed?: boolean;
  /** Partly on disk: the download was interrupted and can be repaired. */
  incomplete?: boolean;
  supported?: boolean;
  gated?: boolean;
  access_url?: string | null;
  prerequisite_access_url?: string | null;
  requires_hf_token?: boolean;
  curated?: boolean;
  required?: boolean;
  note?: string | null;
  license_info?: LicenceInfo;
  license_acceptance?: LicenceAcceptance;
  /** The terms of the models that this one needs. */
  license_dependencies?: LicenceAcceptance[];
  license_dependencies_complete?: boolean;
}

export interface ModelCatalogue {
  models: CatalogueModel[];
  disk_free_gb?: number;
  disk_headroom_gb?: number;
}

export interface SetupStatus {
  /** Nothing that speech needs is missing. */
  models_ready?: boolean;
  missing?: { repo_id?: string; label: string }[];
}

/** One download as the backend reports it. It drops out of the list some time after its end. */
export interface ModelDownload {
  repo_id: string;
  /** "queued", "downloading", "cancelling", or how it ended. */
  state: string;
  phase?: string | null;
  total_bytes?: number | null;
  bytes_done?: number | null;
  /** Bytes a second. */
  rate?: number | null;
  eta_seconds?: number | null;
  error?: string | null;
  docs_topic?: string | null;
  /** Counted from the backend's answer. */
  retry_after_seconds?: number | null;
  /** Tells one failure from the next. */
  failed_at?: number | null;
}

/** How the speech model does. */
export interface ModelStatus {
  status?: string;
  loading?: boolean;
  /** The step of loading, or "error" after one that failed. */
  sub_stage?: string | null;
  /** Of 100. */
  progress?: number | null;
  error?: string | null;
}

/** A model that is held in memory. */
export interface LoadedModel {
  /** What it is loaded for: "tts", "asr", "translation:<engine>"… */
  id: string;
  name: string;
  /** The repository, or the dictation model, whose weights it holds. */
  checkpoint?: string;
  device?: string;
  vram_mb?: number;
  unloadable?: boolean;
  is_active_engine?: boolean;
}

export interface MemoryAfterFlush {
  /** In use, in gigabytes as the backend rounds them. */
  ram_after: number;
  vram_after: number;
  unloaded_model?: boolean;
}

/** Whether the download of a guarded model would be let in now. */
export interface ModelAccessStatus {
  ready: boolean;
}

export interface ModelDownloads {
  jobs?: ModelDownload[];
}

export interface LoadedModels {
  models?: LoadedModel[];
}

/** Whether the memory of a model was freed, and if not, why. */
export interface ModelUnloaded {
  success?: boolean;
  reason?: string;
}

/** The models to begin with. */
export interface ModelRecommendations {
  device?: { label?: string };
  models: {
    repo_id: string;
    label?: string;
    role: string;
    size_gb?: number;
    required?: boolean;
    installed?: boolean;
  }[];
}
