/*
 * Supplies sample backend statuses, grouped under readable names, for walking through the gate's
 * screens without a host. A few base objects are spread into the scenarios, and each scenario
 * overrides only what sets it apart. The spreads are shallow and the last value wins, so overrides
 * must follow the base, and a nested object such as setupProgress is replaced as a whole. The
 * order of the scenarios, and of the statuses within one, is the order in which the development
 * page lists them; the first status is also what it starts with.
 */
import { DEFAULT_BACKEND_PORT } from '#shared/config/app-config.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { GIB } from '#shared/utils/sizes.ts';

/**
 * A managed local backend that is only just attaching, with no time elapsed and no output. The
 * empty logTail matters: gateView then builds an empty log, so Remedies draws nothing for this
 * status. The port comes from the shared constant, while the sample messages further down spell
 * out 3900 as plain text and don't follow it.
 */
const base: BackendStatus = {
  stage: 'attaching',
  baseUrl: `http://127.0.0.1:${DEFAULT_BACKEND_PORT}`,
  port: DEFAULT_BACKEND_PORT,
  managed: true,
  remote: false,
  elapsedMs: 0,
  logTail: [],
};
/**
 * Spreading this in gives a status a runtimePath, which gateView needs for folderFix and passes on
 * as a flag when it picks the action for a cause. Scenarios that leave it out, such as the source
 * checkout, take the other way. The 212 GiB free against 14 required leaves room enough; "setup
 * without space" lowers it to 3.
 */
const runtime = {
  runtimePath: '/home/mara/.local/share/ondrelle/runtime',
  runtimeRegion: 'auto',
  setupRequiredGib: 14,
  runtimeFreeGib: 212,
  setupHardware: { build: 'cuda', gpu: 'GeForce RTX 4070' },
} as const satisfies Partial<BackendStatus>;
/**
 * Lacks a code, so whoever spreads it adds one. gateView prefers that code to classifying the
 * message itself, which it does for failed scenarios without a failure object. The stage in here
 * is the failure's own: the graphics driver scenario sets it to crashed along with the status.
 */
const failure = { stage: 'failed', elapsedSeconds: 4, proxyConfigured: false, region: 'auto' } as const;
/**
 * Opens and closes "lost and found", so that the steps between play over a studio that has been
 * open. BackendGate sets returning only after it has seen a reachable stage; choosing the crashed
 * step straight after loading shows the screen of a first start instead.
 */
const ready: BackendStatus = { ...base, stage: 'ready' };
/**
 * Has no message, so gateView doesn't count it as failed. A variant that adds one, such as "setup
 * without space", becomes a failed setup, while "setup interrupted" adds only a flag and gets
 * another heading.
 */
const setup: BackendStatus = { ...base, ...runtime, stage: 'setup_required' };
/**
 * The figures fit together: with GIB as 1024 ** 3, the 1.9 GiB still to come are 1945.6 MiB, which
 * at 24 MiB per second take about 81 seconds, the etaSeconds given. GateContent shows the download
 * notice only in the installing_deps phase, and the notice itself needs downloadsComplete to be
 * exactly false, so both values have to stay for that part of the screen to appear.
 */
const installing: BackendStatus = {
  ...base,
  ...runtime,
  stage: 'installing',
  setupPhase: 'installing_deps',
  elapsedMs: 94_000,
  logTail: ['Resolved 143 packages in 1.21s', 'Downloading torch (846.1MiB)'],
  setupProgress: {
    completedDownloads: 12,
    downloadsComplete: false,
    downloadHost: 'files.example.org',
    resolvedPackages: 143,
    preparedPackages: 86,
    activePackage: 'torch 2.8.0',
    downloadedBytes: 1.4 * GIB,
    totalBytes: 3.3 * GIB,
    bytesPerSecond: 24 * 1024 ** 2,
    etaSeconds: 81,
    // A sample that stays fresh for as long as somebody looks at it.
    transferUpdatedAt: Number.MAX_SAFE_INTEGER,
  },
};
/**
 * Keeps the package and byte counts of the sample above but marks the transfer as silent:
 * stalled(45) reports 45 silent seconds, and the update time of 0 replaces the one that stays
 * fresh. The inner spread is needed because setupProgress would otherwise lose those counts.
 */
const stalled = (seconds: number): BackendStatus => ({
  ...installing,
  setupProgress: { ...installing.setupProgress!, stalled: true, silentSeconds: seconds, transferUpdatedAt: 0 },
});

/**
 * What a host publishes about its speech backend, in the order in which it does, for every screen of the gate. The
 * stages of an install, and failures that belong to another system, can't be reached everywhere: here they can.
 */
export const scenarios = {
  'first start': [
    base,
    { ...base, stage: 'starting', elapsedMs: 3200, logTail: ['starting speech service on port 3900'] },
  ],
  'folder that runs no programs': [
    {
      ...base,
      ...runtime,
      stage: 'failed',
      message: 'Could not start /media/disk/runtime/bin/python: spawn EACCES',
      failure: { ...failure, code: 'EXEC_NOEXEC_MOUNT', noexecMount: true },
      logTail: ['starting speech service on port 3900', 'permission denied (errno 13)', 'exit code 126'],
    },
  ],
  'graphics driver': [
    {
      ...base,
      ...runtime,
      stage: 'crashed',
      message: 'Backend exited with exit code -1073741819',
      exitCode: -1073741819,
      cpuRestartAvailable: true,
      failure: { ...failure, stage: 'crashed', code: 'NATIVE_ACCESS_VIOLATION', faultingModule: 'nvcuda64.dll' },
      logTail: ['loading model on cuda:0', 'Windows fatal exception: access violation'],
      lastCrash: {
        timestamp: Date.UTC(2026, 5, 12, 8, 41, 7),
        version: '0.5.8',
        exitCode: -1073741819,
        signal: null,
        uptimeMs: 754_200,
        logTail: ['loading model on cuda:0', 'Windows fatal exception: access violation'],
        acknowledged: false,
      },
    },
  ],
  'missing environment of a source checkout': [
    {
      ...base,
      stage: 'failed',
      message: 'The Python environment is missing or incomplete. Run setup:api, then try again.',
    },
  ],
  'port in use': [
    {
      ...base,
      stage: 'port_in_use',
      message: 'Port 3900 is already in use by another process. Stop it or set KESTRANE_PORT.',
    },
  ],
  'data drive away': [
    {
      ...base,
      stage: 'failed',
      managed: false,
      dataAway: '/media/mara/Studio disk/Ondrelle data',
      message: 'The data folder /media/mara/Studio disk/Ondrelle data is not there.',
    },
  ],
  'data from a backup': [
    {
      ...base,
      stage: 'failed',
      dataAway: '/home/mara/.config/Ondrelle/speech',
      dataReplaced: true,
      message: 'Another library lies in the data folder /home/mara/.config/Ondrelle/speech now.',
    },
  ],
  'data in use elsewhere': [
    {
      ...base,
      stage: 'failed',
      dataHeldBy: 'studio-2',
      message: 'The computer studio-2 is using the data folder /mnt/studio/library.',
    },
  ],
  'data in use by another account': [
    {
      ...base,
      stage: 'failed',
      dataShared: true,
      message: 'Ondrelle is open in another window or account, which uses the data folder /srv/library.',
    },
  ],
  unhealthy: [
    {
      ...base,
      stage: 'failed',
      diagnosis: 'unhealthy',
      message: 'The backend is running but reports itself unhealthy',
      logTail: ['database is locked'],
    },
  ],
  'remote key refused': [
    {
      ...base,
      stage: 'failed',
      managed: false,
      remote: true,
      baseUrl: 'http://studio.local:3900',
      diagnosis: 'auth_required',
      message: 'The remote backend rejected the API key',
    },
  ],
  'remote away': [
    {
      ...base,
      stage: 'failed',
      managed: false,
      remote: true,
      baseUrl: 'http://studio.local:3900',
      diagnosis: 'remote_unreachable',
      message: 'Could not reach the configured remote backend at http://studio.local:3900.',
    },
  ],
  busy: [{ ...ready, stage: 'unresponsive' }],
  'lost and found': [
    ready,
    { ...base, stage: 'crashed', exitSignal: 'SIGKILL', message: 'Backend exited (signal SIGKILL)' },
    { ...base, elapsedMs: 100 },
    { ...base, stage: 'starting', elapsedMs: 2100 },
    { ...base, stage: 'failed', message: 'Backend did not answer on port 3900 within 30 s' },
    ready,
  ],
  'setup offered': [setup],
  'setup in a folder of its own': [
    {
      ...setup,
      runtimePath: '/media/mara/Studio disk/Ondrelle/runtime',
      runtimeCustom: true,
      runtimeFreeGib: 20,
      runtimeStorage: {
        data: '/media/mara/Studio disk/Ondrelle/data',
        models: '/media/mara/Studio disk/Ondrelle/models',
        temp: '/media/mara/Studio disk/Ondrelle/temp',
      },
      setupHardware: { build: 'cpu', reason: 'no_nvidia' },
    },
  ],
  'setup with its drive away': [
    {
      ...setup,
      runtimePath: '/media/mara/Studio disk/Ondrelle',
      runtimeCustom: true,
      runtimeAway: '/media/mara/Studio disk/Ondrelle',
    },
    { ...setup, runtimeAway: '/media/mara/Studio disk/Ondrelle' },
  ],
  'setup interrupted': [{ ...setup, runtimeInterrupted: true }],
  'setup without space': [
    { ...setup, setupIssue: 'space', runtimeFreeGib: 3, message: 'ENOSPC: no space left on device' },
  ],
  'setup with a broken download': [
    {
      ...setup,
      message: 'error sending request for url (https://files.example.org/torch.whl): connection reset',
      logTail: ['Downloading torch (846.1MiB)', 'error: connection reset by peer'],
      cpuSetupAvailable: true,
    },
  ],
  'setup behind a proxy with exceptions': [{ ...setup, message: 'ONDRELLE_PROXY_BYPASS_UNSUPPORTED' }],
  'setup stuck': [{ ...setup, setupIssue: 'install_stuck', message: 'The previous install did not stop' }],
  'unsupported computer': [{ ...setup, setupIssue: 'unsupported_platform', message: 'No build for linux-arm' }],
  'wrong build for the Mac': [{ ...setup, setupIssue: 'wrong_architecture', message: 'x64 build on arm64' }],
  installing: [
    { ...installing, setupPhase: 'checking', setupProgress: { completedDownloads: 0 } },
    installing,
    {
      ...installing,
      setupProgress: { completedDownloads: 143, downloadsComplete: true, totalBytes: 3.3 * GIB, installedPackages: 97 },
    },
    { ...installing, setupPhase: 'verifying' },
  ],
  'installing, nothing arrives': [stalled(45)],
  'installing, nothing arrives for long': [{ ...stalled(312), cpuSetupAvailable: true }],
} as const satisfies Record<string, readonly BackendStatus[]>;
