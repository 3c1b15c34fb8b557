import { readFileSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import {
  backendLogEvidence,
  backendStartupFailure,
  isBrokenEnvironmentOutput,
  STARTUP_TIMEOUT_ADVICE,
} from '#shared/utils/backend-output.ts';
import {
  classifyInstallFailure,
  collapseRepeatedLines,
  failureDocsAnchor,
  type FailureEvidence,
  failureGuidance,
  formatFailureFacts,
  isGpuDriverModule,
  refusedProgram,
} from '#shared/utils/install-failure.ts';
import { describeExitCode } from '#shared/utils/native-exit.ts';

const REFUSED = 'Could not start /opt/speech/python: spawn UNKNOWN';
const BLOCKED = 'ImportError: DLL load failed while importing _C: An Application Control policy has blocked this file.';
const IMPORT_ERROR = ['Traceback (most recent call last):', "ModuleNotFoundError: No module named 'numpy'"];
const silentStart = (log: string) =>
  `Backend did not answer on port 3900 within 300 s (KESTRANE_STARTUP_BUDGET_S). ${backendLogEvidence('~/kestrane.log', [log], false)} ${STARTUP_TIMEOUT_ADVICE}`;

/** What was seen on machines, with what the person is told. */
const recorded: [seen: string, evidence: FailureEvidence, code: string, cause: string | null, hints?: string[]][] = [
  ['taken port', { stage: 'port_in_use', message: 'ENOSPC' }, 'PORT_IN_USE', null],
  [
    'no space, named by the setup',
    { setupIssue: 'space', message: '/home/x/Dropbox/run' },
    'DISK_FULL',
    null,
    ['synced_folder'],
  ],
  ['locked files', { setupIssue: 'files_locked' }, 'RUNTIME_FILES_LOCKED', null],
  ['old system', { setupIssue: 'outdated_system_library' }, 'SYSTEM_LIBRARY_PROBLEM', null],
  ['translated processor', { setupIssue: 'wrong_architecture' }, 'UNSUPPORTED_PLATFORM', null],
  [
    'virus scanner',
    { logLines: ['the file contains a virus or potentially unwanted software'] },
    'ANTIVIRUS_BLOCKED',
    'antivirus',
    ['antivirus'],
  ],
  [
    'blocked library before refusal',
    { message: REFUSED, logLines: [BLOCKED] },
    'WINDOWS_APP_CONTROL_BLOCKED',
    'app_control_policy',
    ['app_control_policy'],
  ],
  [
    'block 21 lines back',
    { message: REFUSED, logLines: [BLOCKED, ...Array<string>(20).fill('')] },
    'EXEC_REFUSED',
    'spawn_blocked',
    ['spawn_blocked'],
  ],
  [
    'refusal, smart control off',
    { message: REFUSED, smartAppControl: 'off' },
    'EXEC_REFUSED',
    'spawn_blocked',
    ['spawn_blocked'],
  ],
  [
    'refusal, smart control watching',
    { message: REFUSED, smartAppControl: 'evaluation' },
    'WINDOWS_APP_CONTROL_BLOCKED',
    'smart_app_control',
    ['smart_app_control', 'smart_app_control_local'],
  ],
  ['quarantine', { message: REFUSED, quarantined: true }, 'GATEKEEPER_QUARANTINE', 'gatekeeper', ['gatekeeper']],
  ['mount without execution', { message: REFUSED, noexecMount: true }, 'EXEC_NOEXEC_MOUNT', 'noexec', ['noexec']],
  [
    'synced folder',
    { message: String.raw`broken: C:\Work\OneDrive - Acme Ltd\run` },
    'RUNTIME_IN_SYNCED_FOLDER',
    'synced_folder',
    ['synced_folder'],
  ],
  [
    'signal of an old processor',
    { signal: 'SIGILL' },
    'NATIVE_ILLEGAL_INSTRUCTION',
    'illegal_instruction',
    ['illegal_instruction'],
  ],
  ['signed fault code', { exitCode: -1073741819 }, 'NATIVE_ACCESS_VIOLATION', 'native_crash'],
  [
    'fault code in words',
    { message: 'Backend exited unexpectedly (exit code 3221225478).' },
    'NATIVE_IN_PAGE_ERROR',
    'disk_read',
    ['in_page_error'],
  ],
  ['stack overflow', { exitCode: 3221225725 }, 'NATIVE_CRASH', 'native_crash'],
  ['killed by somebody', { exitCode: null, signal: 'SIGKILL', message: 'signal SIGKILL' }, 'UNCLASSIFIED', null],
  ['ended from outside', { exitCode: -1 }, 'UNCLASSIFIED', 'external_kill', ['external_kill']],
  ['own exit of -1', { exitCode: -1, logLines: IMPORT_ERROR }, 'UNCLASSIFIED', null],
  ['missing environment', { message: 'The Python environment\nin /opt is incomplete' }, 'BROKEN_VENV', 'missing_env'],
  [
    'missing environment of a checkout',
    { message: 'Python environment is missing. Run setup:api' },
    'SOURCE_ENV_INCOMPLETE',
    'missing_env',
  ],
  ['full disk while loading', { stage: 'installing', message: 'failed to download torch: ENOSPC' }, 'DISK_FULL', null],
  ['denied folder', { message: 'EACCES: mkdir /opt/x' }, 'RUNTIME_FOLDER_DENIED', 'permission'],
  [
    'silent start, telling log',
    { message: silentStart('EACCES in /home/x/OneDrive/run') },
    'STARTUP_TIMEOUT_SILENT',
    'slow_start',
    ['slow_start'],
  ],
  [
    'slow start',
    { message: 'Backend did not answer on port 3900 within 300 s.' },
    'STARTUP_TIMEOUT_OUTPUT',
    'slow_start',
    ['slow_start'],
  ],
  [
    'failed step',
    { message: "Backend failed to start during 'database' (exit code 3): locked" },
    'BACKEND_STARTUP_FAILED',
    null,
  ],
  ['graphics without its tools', { message: 'ROCm is not installed' }, 'ROCM_NOT_CONFIGURED', null],
  ['stalled', { stage: 'installing', stalled: true }, 'RUNTIME_DOWNLOAD_STALLED', 'download', ['download']],
  [
    'cut connection',
    { stage: 'setup_required', logLines: ['error: Connection reset by peer'] },
    'RUNTIME_DOWNLOAD_INTERRUPTED',
    'download',
    ['download'],
  ],
  [
    'package manager refused by a proxy',
    { stage: 'setup_required', message: 'uv installer download failed (407)' },
    'RUNTIME_DOWNLOAD_INTERRUPTED',
    'proxy_login',
    ['proxy_login'],
  ],
  [
    'package refused by a proxy',
    { stage: 'setup_required', logLines: ['error sending request', 'tunnel error: proxy authorization required'] },
    'RUNTIME_DOWNLOAD_INTERRUPTED',
    'proxy_login',
    ['proxy_login'],
  ],
  [
    'changed package',
    { stage: 'setup_required', logLines: ['× Failed to download `scipy==1`', '╰─▶ Hash mismatch for `scipy==1`'] },
    'RUNTIME_DOWNLOAD_INTERRUPTED',
    'wrong_file',
    ['wrong_file'],
  ],
  [
    'sign-in page of a network',
    { stage: 'setup_required', message: 'uv installer requires HTTPS' },
    'RUNTIME_DOWNLOAD_INTERRUPTED',
    'insecure_redirect',
    ['insecure_redirect'],
  ],
  [
    'refused certificate',
    { stage: 'setup_required', logLines: ['error sending request: invalid peer certificate: UnknownIssuer'] },
    'RUNTIME_DOWNLOAD_INTERRUPTED',
    'certificate',
    ['certificate'],
  ],
  ['cut connection while running', { stage: 'crashed', message: 'connection reset' }, 'UNCLASSIFIED', null],
];

test.each(recorded)('%s', (_, evidence, code, cause, hints = []) => {
  const found = classifyInstallFailure(evidence);
  expect(found).toBe(code);
  expect(failureGuidance(found, { ...evidence, exitCode: evidence.exitCode ?? null })).toEqual({
    cause,
    hints: hints.map((hint) => `backend.hint_${hint}`),
  });
});

test('every cause has its section in the troubleshooting document', () => {
  const document = readFileSync('docs/install/troubleshooting.md', 'utf8');
  const sections = [...document.matchAll(/<a id="([\w-]+)">/g)].map((match) => match[1]);
  const codes = new Set(recorded.map(([, evidence]) => failureDocsAnchor(classifyInstallFailure(evidence))));
  // Where failures of a running backend lead.
  const others = ['generation-failure-diagnosis', 'pkg_resources-missing', 'pockettts-gated-weights'];
  expect(new Set(sections)).toEqual(new Set([...codes, ...others]));
  expect(codes.size).toBe(25);
});

test('a fault in a graphics driver is told apart from one in a library of the processor', () => {
  const guidance = (faultingModule: string) => failureGuidance('NATIVE_ACCESS_VIOLATION', { faultingModule }).hints;
  expect(guidance('nvcuda64.dll')).toEqual(['backend.hint_gpu_driver_fault']);
  expect(guidance('mkl_core.2.dll')).toEqual([]);
  expect(['IGC64.dll', 'igcx.dll', 'ze_loader.dll', 'ur_loader.dll', 'libiomp5md.dll'].map(isGpuDriverModule)).toEqual([
    true,
    false,
    true,
    false,
    false,
  ]);
});

describe('what the backend printed', () => {
  test('its own verdict, the latest of several', () => {
    const lines = ['a', 'b'].map((reason) => ` FATAL: backend startup failed during 'models': ${reason} `);
    expect(backendStartupFailure([...lines, 'bye'])).toEqual({ step: 'models', reason: 'b' });
    expect(backendStartupFailure(['all is well'])).toBeNull();
  });
  test.each([
    ['a core dependency is gone', IMPORT_ERROR, true],
    ['Windows blocks it', [...IMPORT_ERROR, BLOCKED], false],
    ["a model's own module", ["ImportError: cannot import name 'beam' from 'sparrow'"], false],
    ['long ago', [...IMPORT_ERROR, ...Array<string>(20).fill('ready')], false],
    ['nothing', [], false],
  ])('broken environment: %s', (_, lines, broken) => expect(isBrokenEnvironmentOutput(lines)).toBe(broken));
});

test('exit codes read well', () => {
  expect(describeExitCode(1)).toBe('1');
  expect(describeExitCode(-1073741819)).toBe('-1073741819 (0xC0000005 STATUS_ACCESS_VIOLATION)');
  expect(describeExitCode(-1)).toBe('-1 (0xFFFFFFFF EXTERNAL_TERMINATION)');
  expect(describeExitCode(-1, 'unknown', ['Windows fatal exception: stack overflow'])).toBe('-1');
  expect(describeExitCode(null, 'SIGSEGV')).toBe('SIGSEGV');
});

describe('the section of a bug report', () => {
  test('names what is known and leaves out the rest', () => {
    const facts = formatFailureFacts({
      code: 'RUNTIME_DOWNLOAD_STALLED',
      stage: 'setup_required',
      setupPhase: 'installing_deps',
      faultOffset: '0x1f',
      blockedFiles: [],
      downloadedBytes: 0,
      stalledSeconds: 90,
      proxyConfigured: false,
    });
    expect(facts).toEqual([
      '<!-- od-failure:RUNTIME_DOWNLOAD_STALLED:1 -->',
      '## Install failure',
      '',
      '- Code: RUNTIME_DOWNLOAD_STALLED',
      '- Stage: setup_required / installing_deps',
      '- Download: 0 MB received, no progress for 90 s',
      '- Proxy set: false',
      '',
    ]);
  });
  test('fits into a link, dropping from the end', () => {
    const facts = formatFailureFacts({
      code: 'EXEC_REFUSED',
      program: 'é'.repeat(100),
      blockedFiles: Array<string>(5).fill('a'.repeat(200)),
      region: 'auto',
      elapsedSeconds: 4,
    });
    expect(facts.slice(3)).toEqual(['- Code: EXEC_REFUSED', `- Program: ${'é'.repeat(100)}`, '']);
  });
  test('counts repeated lines', () =>
    expect(collapseRepeatedLines(['a', 'a', 'b', 'a'])).toEqual(['a (×2)', 'b', 'a']));
});

test('the refused program is the one before the refusal', () =>
  expect(refusedProgram('Could not start C:\\a b\\uv.exe: spawn EPERM: spawn x')).toBe('C:\\a b\\uv.exe'));
