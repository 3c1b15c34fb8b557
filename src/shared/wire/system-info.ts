import type { CrashContext } from './backend.ts';

/** What the backend tells of itself and its machine. */
export interface SystemInfo {
  app_version?: string;
  /** It is the small service that comes with the application. */
  built_in?: boolean;
  /** Its data folder. */
  data_dir?: string;
  /** Of backends that keep a log of their crashes. */
  crash_log_path?: string;
  /** How it reaches the network; empty: directly. */
  proxy_url?: string | null;
  /** What translates, by its short name. */
  translate_provider?: string | null;
  /** Where it listens, and in development the interface; the first port to try for sharing. */
  backend_port?: number;
  ui_port?: number | null;
  share_port_base?: number;
  /** Where finished work lies. */
  outputs_dir?: string;
  platform?: string;
  /** The system by the name that people know. */
  os_version?: string;
  arch?: string;
  cpu_model?: string;
  /** Threads. */
  cpu_count?: number;
  ram_total_gb?: number;
  disk_free_gb?: number;
  gpu_name?: string | null;
  vram_total_gb?: number;
  /** What it computes on; "cpu" without a graphics card. */
  device?: string;
  /** The models that speak and listen. */
  model_checkpoint?: string;
  asr_model?: string;
  /** The version of the interpreter that it runs in, if it does. */
  python?: string;
  build_commit?: string;
  /** How many seconds the work on one take may last, on the graphics card and on the processor. */
  generate_timeout_s?: number;
  cpu_generate_timeout_s?: number;
  /** Whether the environment that it was started in decides instead. */
  generate_timeout_shadowed?: boolean;
  cpu_generate_timeout_shadowed?: boolean;
  /** False where the next take already keeps to a new limit. */
  generate_timeout_restart_required?: boolean;
}

/** Something that the backend wants known: a missing tool, a full disk, a crash. */
export interface SystemNote {
  /** The same for every note of a kind. */
  id: string;
  /** "error", "warn", or anything else for information. */
  level: string;
  title: string;
  message: string;
  persistent?: boolean;
  action?: { type: string; target: string; label?: string } | null;
}

/** Every line has its own ending. */
export interface BackendLog {
  lines: readonly string[];
  /** The file that they stand in, on the backend's machine. */
  exists?: boolean;
  path?: string;
}

/** What the backend itself has written down of its last run. */
export interface LastRunRecord {
  detected_at: number;
  version?: string | null;
  uptime_hint_s?: number | null;
  log_tail?: readonly string[] | null;
  last_activity?: { [Field in keyof CrashContext]?: CrashContext[Field] | null } | null;
}

export interface SystemNotes {
  notifications?: SystemNote[];
}

/** How the last run ended, if it broke down. */
export interface LastRunReport {
  record?: LastRunRecord | null;
  acknowledged?: boolean;
}

/** The file with all that helps others to help. */
export interface DiagnosticBundle {
  filename: string;
  path: string;
}

export interface SelfCheck {
  id: string;
  status: 'ok' | 'warn' | 'fail';
  label: string;
  detail: string;
  hint?: string;
}

/** How the backend judges itself and its machine. */
export interface SelfCheckReport {
  app_version: string;
  platform: string;
  checks: readonly SelfCheck[];
  summary: { passed: number; warnings: number; failures: number; ok: boolean };
}
