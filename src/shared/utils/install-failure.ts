/**
 * Names the cause of a failed install or backend start, and says what a person can do about it.
 * It does not guess: without evidence for a cause the answer is UNCLASSIFIED.
 */
import { lastLines, windowsLoadBlock, withoutBackendLogEvidence } from '#shared/utils/backend-output.ts';
import {
  hasFaultEvidence,
  isExternalKillExit,
  isNativeFaultExit,
  normalizeExitCode,
  normalizeSignal,
} from '#shared/utils/native-exit.ts';
import type { BackendFailure, BackendStage, InstallFailureCode, TrustFacts } from '#shared/wire/backend.ts';

/**
 * The table by code yields the plain causes. `smart_app_control`, `external_kill` and the four
 * lasting download faults are set only in failureGuidance, because they depend on the context as
 * well as on the code.
 */
export type FailureCause =
  | 'permission'
  | 'antivirus'
  | 'app_control_policy'
  | 'smart_app_control'
  | 'gatekeeper'
  | 'noexec'
  | 'spawn_blocked'
  | 'synced_folder'
  | 'illegal_instruction'
  | 'native_crash'
  | 'disk_read'
  | 'missing_env'
  | 'slow_start'
  | 'download'
  | 'certificate'
  | 'proxy_login'
  | 'wrong_file'
  | 'insecure_redirect'
  | 'external_kill';

/** Catalogue keys of the interface. */
export type FailureHint =
  | 'backend.hint_antivirus'
  | 'backend.hint_app_control_policy'
  | 'backend.hint_smart_app_control'
  | 'backend.hint_smart_app_control_local'
  | 'backend.hint_gatekeeper'
  | 'backend.hint_noexec'
  | 'backend.hint_spawn_blocked'
  | 'backend.hint_synced_folder'
  | 'backend.hint_illegal_instruction'
  | 'backend.hint_gpu_driver_fault'
  | 'backend.hint_in_page_error'
  | 'backend.hint_slow_start'
  | 'backend.hint_download'
  | 'backend.hint_certificate'
  | 'backend.hint_proxy_login'
  | 'backend.hint_wrong_file'
  | 'backend.hint_insecure_redirect'
  | 'backend.hint_external_kill';

/**
 * With a cause of null the screen can still get hints, as the one for a synced folder is added
 * whatever the cause is.
 */
export interface FailureGuidance {
  cause: FailureCause | null;
  hints: readonly FailureHint[];
}

export interface FailureEvidence extends Pick<TrustFacts, 'smartAppControl' | 'blockedFiles'> {
  stage?: BackendStage;
  message?: string;
  /** What the backend printed, oldest first. */
  logLines?: readonly string[];
  /**
   * A key of SETUP_ISSUE_CODES. An issue that isn't in that map decides nothing, and the message
   * is looked at instead.
   */
  setupIssue?: string;
  /**
   * This and `noexecMount` count only once the message shows that a launch was refused; alone they
   * name no cause.
   */
  quarantined?: boolean;
  noexecMount?: boolean;
  /**
   * When it is null or left out, the exit code is read from the message. A 0 is a known code and
   * stays.
   */
  exitCode?: number | null;
  signal?: string | number | null;
  stalled?: boolean;
}

const SETUP_ISSUE_CODES = new Map<string, InstallFailureCode>([
  ['space', 'DISK_FULL'],
  ['access', 'RUNTIME_FOLDER_DENIED'],
  ['files_locked', 'RUNTIME_FILES_LOCKED'],
  ['missing_system_library', 'SYSTEM_LIBRARY_PROBLEM'],
  ['outdated_system_library', 'SYSTEM_LIBRARY_PROBLEM'],
  ['unsupported_platform', 'UNSUPPORTED_PLATFORM'],
  ['wrong_architecture', 'UNSUPPORTED_PLATFORM'],
]);

/**
 * One object shared by several codes, so it must not be changed in place. Its null cause is also
 * what lets failureGuidance consider a kill from outside.
 */
const NO_GUIDANCE: FailureGuidance = { cause: null, hints: [] };
/**
 * The Record type demands an entry for each code, so a new code doesn't compile without one. An
 * entry is only the starting point: failureGuidance may replace it when the context says more.
 */
const FAILURE_GUIDANCE: Record<InstallFailureCode, FailureGuidance> = {
  PORT_IN_USE: NO_GUIDANCE,
  DISK_FULL: NO_GUIDANCE,
  RUNTIME_FOLDER_DENIED: { cause: 'permission', hints: [] },
  RUNTIME_FILES_LOCKED: NO_GUIDANCE,
  SYSTEM_LIBRARY_PROBLEM: NO_GUIDANCE,
  UNSUPPORTED_PLATFORM: NO_GUIDANCE,
  ANTIVIRUS_BLOCKED: { cause: 'antivirus', hints: ['backend.hint_antivirus'] },
  WINDOWS_APP_CONTROL_BLOCKED: { cause: 'app_control_policy', hints: ['backend.hint_app_control_policy'] },
  GATEKEEPER_QUARANTINE: { cause: 'gatekeeper', hints: ['backend.hint_gatekeeper'] },
  EXEC_NOEXEC_MOUNT: { cause: 'noexec', hints: ['backend.hint_noexec'] },
  EXEC_REFUSED: { cause: 'spawn_blocked', hints: ['backend.hint_spawn_blocked'] },
  RUNTIME_IN_SYNCED_FOLDER: { cause: 'synced_folder', hints: ['backend.hint_synced_folder'] },
  NATIVE_ILLEGAL_INSTRUCTION: { cause: 'illegal_instruction', hints: ['backend.hint_illegal_instruction'] },
  NATIVE_ACCESS_VIOLATION: { cause: 'native_crash', hints: [] },
  NATIVE_IN_PAGE_ERROR: { cause: 'disk_read', hints: ['backend.hint_in_page_error'] },
  NATIVE_CRASH: { cause: 'native_crash', hints: [] },
  SOURCE_ENV_INCOMPLETE: { cause: 'missing_env', hints: [] },
  BROKEN_VENV: { cause: 'missing_env', hints: [] },
  STARTUP_TIMEOUT_SILENT: { cause: 'slow_start', hints: ['backend.hint_slow_start'] },
  STARTUP_TIMEOUT_OUTPUT: { cause: 'slow_start', hints: ['backend.hint_slow_start'] },
  BACKEND_STARTUP_FAILED: NO_GUIDANCE,
  ROCM_NOT_CONFIGURED: NO_GUIDANCE,
  RUNTIME_DOWNLOAD_STALLED: { cause: 'download', hints: ['backend.hint_download'] },
  RUNTIME_DOWNLOAD_INTERRUPTED: { cause: 'download', hints: ['backend.hint_download'] },
  UNCLASSIFIED: NO_GUIDANCE,
};

/**
 * Looked for word for word in the message; a sentence put differently is not recognised by it.
 */
const LOAD_REFUSED = "Windows refused to load one of the engine's files";
/** A whole path segment; an organisation's folder has the organisation's name behind the service's. */
const SYNCED_FOLDER =
  /(?:^|[\\/])(?:onedrive(?:\s*-\s*[^\\/\r\n]+)?|dropbox|icloud\s*drive|google\s*drive|nextcloud)(?=[\\/]|$)/i;
/**
 * Words such as "connection refused" can also come from a backend that is already installed, so
 * classifyInstallFailure tries this pattern only in the two setup stages.
 */
const DOWNLOAD_INTERRUPTED =
  /peer closed connection|close_notify|error decoding response body|error sending request|failed to (?:download|fetch)|installer download failed|connection (?:reset|closed|refused|timed out)|operation timed out|network (?:is )?unreachable|dns error/i;
/** Graphics drivers and GPU runtimes; CPU libraries that share a vendor's prefix are not among them. */
const GPU_DRIVER_MODULE = new RegExp(
  `^(?:(?:${[
    'nvcuda|nvoglv|nvwgf2um|nvd3dum|nvrtc|nvjitlink',
    'cudart|cublas|cudnn|cufft|curand|cusolver|cusparse',
    'igd|ze_intel_gpu|ur_adapter_level_zero',
    'amdhip|amd_comgr|amdxc|atio|atiu|aticfx|hiprt|rocblas|miopen',
  ].join('|')})\\w*|igc\\d*|ze_loader)\\.dll$`,
  'i',
);

/** What ends a download for good until a person changes something; the general signs of a cut one stand beside them. */
const LASTING_DOWNLOAD_FAULTS = [
  {
    cause: 'proxy_login',
    signs:
      /proxy auth(?:entication|orization) required|download failed \(407\)|\b(?:HTTP|status)\b[^\n]{0,30}\b407\b|socks5 authentication failed/i,
  },
  { cause: 'certificate', signs: /certificate/i },
  { cause: 'wrong_file', signs: /hash mismatch|not what was published/i },
  { cause: 'insecure_redirect', signs: /(?:installer requires|downloads require|check requires) HTTPS/i },
] as const satisfies { cause: FailureCause; signs: RegExp }[];

/** Undefined for a download that may as well succeed at the next try. */
export const lastingDownloadFault = (text: string) =>
  LASTING_DOWNLOAD_FAULTS.find(({ signs }) => signs.test(text))?.cause;

/** The system refused to start a program. */
export const launchRefused = (message: string): boolean =>
  /\bspawn\s+(?:UNKNOWN|EPERM|EACCES)\b|\bCould not start\b[\s\S]*\b(?:UNKNOWN|EPERM|EACCES)\b/.test(message);

/** The program whose start was refused, as the message names it. */
export const refusedProgram = (message: string): string | undefined =>
  /Could not start ([\s\S]+?): spawn/.exec(message)?.[1];

/**
 * Only whole folder names count: `D:\OneDrive - School\app` matches, `D:\OneDriveBackup\app` does
 * not.
 */
export const inSyncedFolder = (text: string): boolean => SYNCED_FOLDER.test(text);

/**
 * The sign is kept: "exit code -1073741819" gives -1073741819, the signed form of 0xc0000005.
 * Without a code the answer is null and not 0, since 0 would be an exit without an error.
 */
export function exitCodeInMessage(message: string): number | null {
  const code = /exit code (-?\d+)/.exec(message)?.[1];
  return code === undefined ? null : Number(code);
}

/** Which fault in machine code ended the backend, if one did. */
export function nativeCode(evidence: FailureEvidence, message: string): InstallFailureCode | null {
  // What was measured goes before what the message says, for the exit code and for the signal. The
  // message only fills a gap.
  const exitCode = evidence.exitCode ?? exitCodeInMessage(message);
  const signal = evidence.signal ?? /signal (SIG[A-Z]+)/.exec(message)?.[1];
  // This gate comes first: an ordinary exit such as code 1 is no native fault, and the caller goes
  // on to its other checks.
  if (!isNativeFaultExit({ exitCode, signal })) return null;
  const code = normalizeExitCode(exitCode);
  const number = normalizeSignal(signal);
  // Windows reports a fault in the exit code, other systems by a signal, so either one is enough
  // here and in the next check. A native fault that fits none of the named ones ends as
  // NATIVE_CRASH.
  if (code === 0xc000001d || number === 4) return 'NATIVE_ILLEGAL_INSTRUCTION';
  if (code === 0xc0000005 || number === 11) return 'NATIVE_ACCESS_VIOLATION';
  return code === 0xc0000006 ? 'NATIVE_IN_PAGE_ERROR' : 'NATIVE_CRASH';
}

/** The order matters: the more certain and more specific evidence comes first. */
export function classifyInstallFailure(evidence: FailureEvidence): InstallFailureCode {
  // All patterns below see this reduced message, not the raw one. The log lines are used in just
  // two places: for a load that Windows blocked, and for a download that broke off.
  const message = withoutBackendLogEvidence(evidence.message ?? '');
  const lines = evidence.logLines ?? [];

  // The stage and the setup issue are stated facts, so they decide before any wording is searched.
  if (evidence.stage === 'port_in_use') return 'PORT_IN_USE';
  const issueCode = SETUP_ISSUE_CODES.get(evidence.setupIssue ?? '');
  if (issueCode) return issueCode;

  const block = windowsLoadBlock(lines);
  const loadRefused = message.includes(LOAD_REFUSED);
  // Antivirus has to be asked for first, because the next line takes every other block, and a
  // refused load without a known blocker, for app control.
  if (block === 'antivirus' || (loadRefused && message.includes('Your antivirus'))) return 'ANTIVIRUS_BLOCKED';
  if (block || loadRefused) return 'WINDOWS_APP_CONTROL_BLOCKED';

  // This must stay above the general check for EPERM and EACCES, which would call "spawn EACCES" a
  // denied folder. With `noexecMount` set and no sign of app control or quarantine, that message
  // gives EXEC_NOEXEC_MOUNT.
  if (launchRefused(message)) {
    if (smartAppControlInvolved(message, evidence.smartAppControl) || evidence.blockedFiles?.length)
      return 'WINDOWS_APP_CONTROL_BLOCKED';
    if (evidence.quarantined) return 'GATEKEEPER_QUARANTINE';
    return evidence.noexecMount ? 'EXEC_NOEXEC_MOUNT' : 'EXEC_REFUSED';
  }
  // From here on a synced path in the message outweighs a native fault: a crash that names such a
  // path gets the folder's code.
  if (inSyncedFolder(message)) return 'RUNTIME_IN_SYNCED_FOLDER';

  const native = nativeCode(evidence, message);
  if (native) return native;

  // The two halves may stand on different lines, hence `[\s\S]*`. A message that mentions
  // `setup:api` is about an environment set up from source.
  if (/Python environment[\s\S]*\b(?:is missing|is incomplete|missing or incomplete)\b/i.test(message))
    return message.includes('setup:api') ? 'SOURCE_ENV_INCOMPLETE' : 'BROKEN_VENV';
  if (/\bENOSPC\b|no space left on device/i.test(message)) return 'DISK_FULL';
  // Broad words, so it follows the refused launch and the full disk, whose messages may contain
  // them too.
  if (/\b(?:EPERM|EACCES|permission denied|access is denied)\b/i.test(message)) return 'RUNTIME_FOLDER_DENIED';
  if (/did not answer on port \d+ within \d+ s/.test(message))
    return message.includes('printed no output') ? 'STARTUP_TIMEOUT_SILENT' : 'STARTUP_TIMEOUT_OUTPUT';
  // It says only that the start failed, so the checks with a more exact answer have had their turn
  // before it.
  if (/\bBackend failed to start during\b|FATAL: backend startup/.test(message)) return 'BACKEND_STARTUP_FAILED';
  if (/\bROCm\b.*\b(?:not configured|not installed|missing)\b/i.test(message)) return 'ROCM_NOT_CONFIGURED';

  // A stall that was noticed wins over the wording. Lasting faults count as interrupted here as
  // well: "certificate" in the message gives RUNTIME_DOWNLOAD_INTERRUPTED, and failureGuidance
  // then narrows the cause to `certificate`.
  if (evidence.stage === 'setup_required' || evidence.stage === 'installing') {
    if (evidence.stalled) return 'RUNTIME_DOWNLOAD_STALLED';
    if ([message, lastLines(lines)].some((text) => DOWNLOAD_INTERRUPTED.test(text) || lastingDownloadFault(text)))
      return 'RUNTIME_DOWNLOAD_INTERRUPTED';
  }
  return 'UNCLASSIFIED';
}

/**
 * Evaluation counts like on. In any other state, or an unknown one, the message itself has to name
 * Smart App Control.
 */
const smartAppControlInvolved = (message: string, state: TrustFacts['smartAppControl']): boolean =>
  state === 'on' || state === 'evaluation' || message.includes('Smart App Control');

/**
 * It expects a bare file name, as the pattern is tied to both ends: `nvcuda64.dll` matches, a full
 * path to it does not. Null and undefined match nothing.
 */
export const isGpuDriverModule = (module: string | null | undefined): boolean => GPU_DRIVER_MODULE.test(module ?? '');

/** What the failure screen says and offers for a code. */
export function failureGuidance(
  code: InstallFailureCode,
  context: Pick<FailureEvidence, 'message' | 'smartAppControl' | 'exitCode' | 'logLines'> & {
    faultingModule?: string;
  } = {},
): FailureGuidance {
  const { message = '', logLines, smartAppControl } = context;
  // The reduced message serves the checks for Smart App Control and for synced folders; exit codes
  // and download faults are read from the full one.
  const cause = withoutBackendLogEvidence(message);
  // Later steps assign a new object instead of changing this one, which belongs to the shared
  // table.
  let guidance = FAILURE_GUIDANCE[code];
  // A driver's fault displaces the hint about illegal instructions too, because the module shows
  // whose code failed. A disk read error keeps its own guidance.
  if (
    (guidance.cause === 'native_crash' || guidance.cause === 'illegal_instruction') &&
    isGpuDriverModule(context.faultingModule)
  )
    guidance = { cause: 'native_crash', hints: ['backend.hint_gpu_driver_fault'] };
  // A kill from outside is assumed only where the code names no cause and neither the message nor
  // the log shows a fault.
  if (
    guidance.cause === null &&
    isExternalKillExit(context.exitCode ?? exitCodeInMessage(message)) &&
    !hasFaultEvidence(message) &&
    !hasFaultEvidence(logLines)
  )
    guidance = { cause: 'external_kill', hints: ['backend.hint_external_kill'] };
  // A policy of an organisation is another cause with another remedy, so this one needs proof.
  if (code === 'WINDOWS_APP_CONTROL_BLOCKED' && smartAppControlInvolved(cause, smartAppControl))
    guidance = {
      cause: 'smart_app_control',
      hints: ['backend.hint_smart_app_control', 'backend.hint_smart_app_control_local'],
    };
  // The message is asked before the end of the log. The hint's key is built from the cause, so a
  // new lasting fault needs a `backend.hint_` key of the same name.
  if (guidance.cause === 'download') {
    const lasting = lastingDownloadFault(message) ?? lastingDownloadFault(lastLines(logLines ?? []));
    if (lasting) guidance = { cause: lasting, hints: [`backend.hint_${lasting}`] };
  }
  // Added to the other hints, as the folder may be at work beside the cause: a disk read error in
  // a synced path gets both. The check keeps RUNTIME_IN_SYNCED_FOLDER from showing it twice.
  if (inSyncedFolder(cause) && !guidance.hints.includes('backend.hint_synced_folder'))
    guidance = { ...guidance, hints: [...guidance.hints, 'backend.hint_synced_folder'] };
  return guidance;
}

/** The code's section in the troubleshooting document. */
export const failureDocsAnchor = (code: InstallFailureCode): string => code.toLowerCase();

/** Hidden in a report, so that reports can be found by code. */
export const failureMarker = (code: InstallFailureCode): string => `<!-- od-failure:${code}:1 -->`;

/**
 * Counted in characters after percent-encoding, where a blank or a line break takes three and "é"
 * six.
 */
const REPORT_LINK_ROOM = 1500;
const MEGABYTE = 1_048_576;

/** The failure's section of a bug report. It has to fit into a link, so the least telling facts go first. */
export function formatFailureFacts(
  failure: Partial<BackendFailure> & { code: InstallFailureCode; pathFlags?: readonly string[] },
): string[] {
  // Drops what is empty, so a missing part leaves no stray separator behind.
  const present = (values: (string | undefined | false)[], separator: string) => values.filter(Boolean).join(separator);
  const { program, programLocation, faultOffset, downloadedBytes, stalledSeconds } = failure;
  // The order is also the order of worth: lines are taken off at the end, so a new fact belongs
  // above those that may go before it.
  const facts: [label: string, value: string | number | boolean | readonly string[] | undefined][] = [
    ['Code', failure.code],
    ['Stage', present([failure.stage, failure.setupPhase], ' / ')],
    ['Program', program && present([program, programLocation && `(${programLocation})`], ' ')],
    ['Error', failure.errorCode],
    ['Exit code', failure.exitCode],
    ['Signal', failure.signal],
    [
      'Faulting module',
      failure.faultingModule &&
        present([failure.faultingModule, failure.faultingModuleVersion, faultOffset && `at ${faultOffset}`], ' '),
    ],
    ['Smart App Control', failure.smartAppControl],
    ['Blocked by Windows', failure.blockedFiles],
    ['Signature', failure.signature],
    ['Antivirus', failure.antivirus],
    ['Quarantined', failure.quarantined],
    ['noexec mount', failure.noexecMount],
    [
      'Download',
      present(
        [
          failure.downloadHost,
          downloadedBytes !== undefined && `${Math.round(downloadedBytes / MEGABYTE)} MB received`,
          stalledSeconds !== undefined && `no progress for ${stalledSeconds} s`,
        ],
        ', ',
      ),
    ],
    // A backend that works has a proxy of its own, of which the host knows nothing.
    ['Proxy set', failure.proxyConfigured || (failure.hadWorked ? undefined : failure.proxyConfigured)],
    ['Region', failure.region],
    ['Free disk (GB)', failure.diskFreeGb],
    ['Path flags', failure.pathFlags],
    ['Elapsed (s)', failure.elapsedSeconds],
  ];
  // Only undefined, an empty text and an empty list leave no line. A 0 or a false is a finding and
  // is shown, such as "Quarantined: false".
  const lines = facts.flatMap(([label, value]) => {
    const text = typeof value === 'object' ? value.join(', ') : String(value ?? '');
    return text ? [`- ${label}: ${text}`] : [];
  });
  const heading = failure.hadWorked ? '## Backend failure' : '## Install failure';
  // A function, because it has to be built anew after each line that the loop removes.
  const section = () => [failureMarker(failure.code), heading, '', ...lines, ''];
  // The code's line stays even if the section is still too long. Half a surrogate pair would make
  // encodeURIComponent throw, which toWellFormed prevents.
  while (lines.length > 1 && encodeURIComponent(section().join('\n').toWellFormed()).length > REPORT_LINK_ROOM)
    lines.pop();
  return section();
}

/** A run of the same line becomes one line with its count. */
export function collapseRepeatedLines(lines: readonly string[]): string[] {
  const runs: { line: string; count: number }[] = [];
  for (const line of lines) {
    // Only neighbours are compared, so the order is kept: a, a, b, a becomes "a (×2)", b, a.
    const last = runs.at(-1);
    if (last?.line === line) last.count++;
    else runs.push({ line, count: 1 });
  }
  return runs.map(({ line, count }) => (count > 1 ? `${line} (×${count})` : line));
}
