/** What the backend tells of one engine; other than the first two fields all may be missing. */
export interface EngineBackend {
  id: string;
  /** It can run now. */
  available: boolean;
  display_name?: string;
  reason?: string;
  hint?: string;
  install_hint?: string;
  /** The backend can install its package by itself. */
  one_click_install?: boolean;
  /** It can be installed only on the backend's own computer. */
  local_install_required?: boolean;
  setup_snippet?: string;
  docs_url?: string;
  /** The models that it offers, in its order: the key is what selects one. */
  curated_models?: { key: string; repo_id: string }[];
  license_required?: boolean;
  license_accepted?: boolean;
  /** "subprocess" for one in a process of its own. */
  isolation_mode?: string;
  supports_cloning?: boolean;
  supports_voice_design?: boolean;
  supports_emotion?: boolean;
  supports_voice_conversion?: boolean;
  expression_caps?: ExpressionCaps;
  instruct_vocabulary?: 'tags' | 'freeform';
  preset_voices?: string[];
  /** Of the preset ones. */
  default_voice?: string;
  effective_device?: string;
  /** Where it really ran, as backends tell that look. */
  execution_evidence?: { actual_execution_device?: string } | null;
  routing_status?: string;
  routing_reason?: string;
  output_sample_rate?: number;
  output_channels?: number;
  supported_language_names?: string[];
  rendered_dialects?: string[];
  max_ref_seconds?: number;
  ref_strategy?: string;
}

export interface EngineFamilyState {
  active?: string | null;
  active_model?: string | null;
  backends: EngineBackend[];
}

export type EngineFamilies = Record<'tts' | 'asr' | 'llm', EngineFamilyState>;

/** Which engine is in use now, and where it runs. */
export interface EngineSelectionResult {
  active: string;
  /** "cpu_fallback", "accelerated" or another word. */
  routing_status?: string | null;
  routing_reason?: string | null;
}

export interface TranslationEngine {
  id: string;
  display_name: string;
  category: 'online' | 'offline' | 'llm';
  /** Its package is there. */
  installed: boolean;
  ready?: boolean;
  /** False when it still needs credentials or a provider. */
  configured?: boolean;
  configured_via?: string;
  availability_reason?: string;
  /** The package to install it by. */
  pip_package?: string;
  /** By code of the source, the languages into which it translates; absent: it isn't known to lack any. */
  reach?: Readonly<Record<string, readonly string[]>>;
}

export interface TranslationEngineList {
  engines: TranslationEngine[];
  active?: string | null;
  /** Nothing can be installed into this backend. */
  sandboxed?: boolean;
}

/** An engine that tells the speakers of a recording apart. */
export interface DiarisationOption {
  id: string;
  label: string;
  /** It can run, and so be selected. */
  installed: boolean;
  model_installed?: boolean;
  /** The program that some of them need apart from their model. */
  runtime_installed?: boolean;
  /** The name of its model. */
  model?: string;
  /** Why it isn't ready, or a short note. */
  reason?: string;
}

export interface DiarisationStatus {
  active?: string | null;
  options?: DiarisationOption[];
  /** Of the active one, like all below. */
  model?: string;
  label?: string;
  reason?: string;
  busy?: boolean;
  /** Older backends leave these two out. */
  loaded?: boolean;
  installed?: boolean;
}

/** Whether speech could be made faster by a graphics card that the main engine can't use. */
export interface GpuOffer {
  /** The backend wants the question asked now. */
  show?: boolean;
  /** The machine has such a card. */
  eligible?: boolean;
  /** The engine runs on the graphics card. */
  active?: boolean;
  gpu_name?: string;
  quant?: string;
  shared_memory?: boolean;
  download_mb?: number;
  licence_accepted?: boolean;
  download?: { status?: string };
}

/** A package that the backend installs by itself, outside the list of model downloads. */
export interface PackageInstallStatus {
  installed: boolean;
  /** There is a build for this computer. */
  supported?: boolean;
  repair_available?: boolean;
  /** False when the backend takes no installations over this connection. */
  install_allowed?: boolean;
  job?: {
    /** "running", or how the last one ended. */
    state: string;
    /** From 0 to 1. */
    progress?: number;
    error?: string | null;
    remediation?: string | null;
    docs_topic?: string | null;
  } | null;
}

export interface GgufQuantOption {
  quant: string;
  /** Its name for people. */
  tag: string;
  installed: boolean;
  approx_size_mb: number;
}

export interface GgufQuantStatus {
  options: GgufQuantOption[];
  /** What the automatic choice takes. */
  recommended: string;
  /** What is in effect. */
  selected: string;
  selection: string;
  /** "settings", "env" or another word for the automatic choice. */
  selection_source: string;
  env_var?: string;
  hardware: { backend?: string; gpu_name?: string | null; device?: string | null };
  download?: {
    state: string;
    quant?: string;
    bytes_done?: number;
    bytes_total?: number;
    error?: string | null;
  };
  /** What the engine loads until the selected one is there. */
  in_use?: string | null;
  runtime: { ready: boolean; problem?: string | null };
}

export interface GgufSelfTestResult {
  ok: boolean;
  timed_out?: boolean;
  audio_seconds?: number;
  sample_rate?: number;
  duration_ms?: number;
  runtime_device?: string;
  message?: string;
  runtime_log?: string;
}

export interface EngineHealthResult {
  ok: boolean;
  latency_ms: number;
  message: string;
}

/** What the backend found out about a checkpoint in a folder. */
export interface LocalModelValidation {
  /** "unconfigured", "valid", "invalid" or another word. */
  status: string;
  code?: string;
}

/** The folder that an engine takes its model from, if not its own. */
export interface LocalModelPathState {
  path?: string | null;
  model_name?: string | null;
  model_type?: string | null;
  checkpoint_type?: string | null;
  validation?: LocalModelValidation | null;
  loading?: { status: string } | null;
  /** The environment variable that decides instead, and its value. */
  environment_override?: string | null;
  effective_override?: string | null;
}

export interface LocalModelCandidate {
  path: string;
  name: string;
  model_name?: string | null;
  model_type?: string | null;
  validation: LocalModelValidation;
  /** Lets the backend use this folder, once. */
  authorization?: string | null;
}

export interface LocalModelDiscovery {
  /** Either of them: the search ended before its time. */
  limited?: boolean;
  partial?: boolean;
  candidates: LocalModelCandidate[];
}

export interface ExpressionCaps {
  /** Emotion by degree, by a written direction for the whole take, or not at all. */
  emotion: 'graded' | 'direction' | 'none';
  /** Reactions in the script that the engine makes sounds of; it reads all others aloud. */
  tags: readonly string[];
}
