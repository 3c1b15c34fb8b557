/** What host and page know of the speech backend. The host's supervisor is the one source of it. */
import type * as sockets from './routes/sockets.ts';

export type BackendStage =
  | 'idle'
  | 'attaching'
  | 'starting'
  | 'ready'
  | 'unresponsive'
  | 'failed'
  | 'crashed'
  | 'port_in_use'
  | 'setup_required'
  | 'installing';

export type BackendDiagnosis = 'auth_required' | 'remote_unreachable' | 'unhealthy';
export type SetupPhase = 'checking' | 'downloading_uv' | 'installing_deps' | 'verifying';
export type RuntimeRegion = 'auto' | 'global' | 'china' | 'russia' | 'restricted';
export type SetupIssue =
  | 'space'
  | 'access'
  | 'files_locked'
  | 'missing_system_library'
  | 'outdated_system_library'
  | 'unsupported_platform'
  | 'wrong_architecture'
  | 'install_stuck';

export type InstallFailureCode =
  | 'PORT_IN_USE'
  | 'DISK_FULL'
  | 'RUNTIME_FOLDER_DENIED'
  | 'RUNTIME_FILES_LOCKED'
  | 'SYSTEM_LIBRARY_PROBLEM'
  | 'UNSUPPORTED_PLATFORM'
  | 'ANTIVIRUS_BLOCKED'
  | 'WINDOWS_APP_CONTROL_BLOCKED'
  | 'GATEKEEPER_QUARANTINE'
  | 'EXEC_NOEXEC_MOUNT'
  | 'EXEC_REFUSED'
  | 'RUNTIME_IN_SYNCED_FOLDER'
  | 'NATIVE_ILLEGAL_INSTRUCTION'
  | 'NATIVE_ACCESS_VIOLATION'
  | 'NATIVE_IN_PAGE_ERROR'
  | 'NATIVE_CRASH'
  | 'SOURCE_ENV_INCOMPLETE'
  | 'BROKEN_VENV'
  | 'STARTUP_TIMEOUT_SILENT'
  | 'STARTUP_TIMEOUT_OUTPUT'
  | 'BACKEND_STARTUP_FAILED'
  | 'ROCM_NOT_CONFIGURED'
  | 'RUNTIME_DOWNLOAD_STALLED'
  | 'RUNTIME_DOWNLOAD_INTERRUPTED'
  | 'UNCLASSIFIED';

export interface SetupProgress {
  resolvedPackages?: number;
  preparedPackages?: number;
  installedPackages?: number;
  completedDownloads: number;
  downloadsComplete?: boolean;
  activePackage?: string;
  totalBytes?: number;
  downloadedBytes?: number;
  estimatedBytes?: boolean;
  bytesPerSecond?: number;
  etaSeconds?: number;
  transferUpdatedAt?: number;
  activityUpdatedAt?: number;
  downloadHost?: string;
  /** Of the program that downloads now. It is ended and begun again before long. */
  stalled?: true;
  stalledSeconds?: number;
  /** Since data last came for a download that is awaited, over all its attempts. */
  silentSeconds?: number;
}

export interface SetupHardware {
  build: 'metal' | 'cuda' | 'rocm' | 'cpu';
  gpu?: string;
  reason?: 'explicit' | 'windows_arm' | 'no_nvidia';
}

export interface SetupConnectionResult {
  status: 'ok' | 'failed' | 'unavailable';
  host?: string;
  bytes?: number;
  elapsedMs?: number;
  bytesPerSecond?: number;
  error?: string;
  checkedAt: number;
}

/** What the backend announced just before risky native work. */
export interface CrashContext {
  kind: string;
  detail?: string;
  engine?: string;
  device?: string;
  ram_free_gb?: number;
  ram_total_gb?: number;
  swap_free_gb?: number;
  swap_total_gb?: number;
  seconds_before_exit?: number;
}

export interface CrashRecord {
  timestamp: number;
  version: string;
  exitCode: number | null;
  signal: string | null;
  uptimeMs: number;
  logTail: string[];
  context?: CrashContext;
  acknowledged: boolean;
}

export interface TrustFacts {
  smartAppControl?: 'on' | 'evaluation' | 'off' | 'unknown';
  blockedFiles?: string[];
  antivirus?: string[];
  signature?: string;
  quarantined?: true;
  noexecMount?: true;
}

export interface FaultFacts {
  faultingModule?: string;
  faultingModuleVersion?: string;
  faultOffset?: string;
}

export interface BackendFailure extends TrustFacts, FaultFacts {
  code: InstallFailureCode;
  stage: BackendStage;
  elapsedSeconds: number;
  /** The backend had worked before: nothing is wrong with its installation. */
  hadWorked?: true;
  setupPhase?: SetupPhase;
  program?: string;
  programLocation?: 'custom' | 'runtime' | 'other';
  errorCode?: 'UNKNOWN' | 'EPERM' | 'EACCES' | 'ENOENT' | 'ENOSPC';
  exitCode?: number;
  signal?: string;
  downloadHost?: string;
  downloadedBytes?: number;
  stalledSeconds?: number;
  proxyConfigured: boolean;
  region: RuntimeRegion;
  diskFreeGb?: number;
}

export interface BackendStatus {
  stage: BackendStage;
  baseUrl: string;
  port: number;
  managed: boolean;
  remote: boolean;
  elapsedMs: number;
  logTail: string[];
  lastCrash?: CrashRecord;
  runtimePath?: string;
  runtimeCustom?: boolean;
  runtimeRegion?: RuntimeRegion;
  runtimeStorage?: { data: string; models: string; temp: string };
  setupIssue?: SetupIssue;
  setupRequiredGib?: number;
  runtimeFreeGib?: number;
  setupHardware?: SetupHardware;
  /** A folder that was chosen for the runtime or the data, and can't be reached. */
  runtimeAway?: string;
  /** The data folder, when it can't be reached: no backend starts without it. */
  dataAway?: string;
  /** Another library lies in that folder now, such as a copy from a backup. The next start opens it. */
  dataReplaced?: boolean;
  /** The other computer that works in the data folder: no backend starts beside it. */
  dataHeldBy?: string;
  /** Another account or window of this computer works there. */
  dataShared?: boolean;
  /** The environment names that folder, and its disk is away: nobody can go on without it. */
  dataPinned?: boolean;
  runtimeInterrupted?: true;
  runtimeRepairFailed?: true;
  setupPhase?: SetupPhase;
  setupProgress?: SetupProgress;
  message?: string;
  failure?: BackendFailure;
  smartAppControlWarning?: true;
  cpuSetupAvailable?: true;
  cpuRestartAvailable?: true;
  analyticsDisabled?: true;
  diagnosis?: BackendDiagnosis;
  exitCode?: number | null;
  exitSignal?: string | null;
}

export interface BackendConnection {
  remote: boolean;
  url: string;
  authenticated: boolean;
}

export interface RemoteFailure {
  ok: false;
  /** `shared_studio`: what answers there is a studio for browsers. */
  kind: 'invalid' | 'http' | 'wrong_port' | 'shared_studio' | 'auth' | 'timeout' | 'tls' | 'network';
  /** For `http` and `auth`. */
  status?: number;
  target: string;
}
/** Whether a usable backend answers at an address. */
export type RemoteProbe = { ok: true; detail: string; target: string; authenticated: boolean } | RemoteFailure;

/** Facts of the machine for reports, readable while the backend is down. */
export interface HostSnapshot {
  os: string;
  arch: string;
  cpu: string | null;
  ramGb: number;
  diskFreeGb: number | null;
  gpu: string | null;
  runtime: { pythonPresent: boolean | null; uvPresent: boolean | null; pathFlags: string[] };
}

export type BackendSocketPath = (typeof sockets)[keyof typeof sockets]['path'];
