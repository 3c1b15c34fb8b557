/*
 * Takes the application's first start from the choice of a folder to a running backend, with real
 * supervisor and runtime objects and local servers in place of the internet. `start` builds both
 * objects on a fresh profile folder and records each status it is told; `reaches` then waits for a
 * stage. The tests make the server stall, break or refuse, damage files, or start again on the
 * same folder, and read the outcome from the status, the logs and the files. A supervisor must be
 * shut down before the next one starts on its folder, as the tests do.
 */
import { existsSync } from 'node:fs';
import { chmod, mkdir, mkdtemp, readFile, realpath, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { reportHandlers } from '#main/backend/handlers.ts';
import { BackendSupervisor, type SupervisorOptions } from '#main/backend/supervisor.ts';
import { ManagedRuntime } from '#main/runtime/setup/managed-runtime.ts';
import { RuntimeLocationStore } from '#main/runtime/setup/runtime-location.ts';
import type { Caller, ShellKey } from '#shell/port.ts';
import { failureGuidance } from '#shared/utils/install-failure.ts';
import type { BackendStage, BackendStatus } from '#shared/wire/backend.ts';
import { freePort } from '#tests/support/free-port.ts';
import { trust } from '#tests/support/first-start/certificate.ts';
import { startStandIns, type StandIns } from '#tests/support/first-start/stand-ins.ts';

/** What this machine is taken for. */
const machine = vi.hoisted(() => ({ nvidia: false, requiredGib: 5 }));
// Mock factories run before the imports, which is why `machine` is hoisted. Its fields are read at
// the call, so a test can change them later.
vi.mock('#main/runtime/install/nvidia-driver.ts', () => ({ nvidiaDriverPresent: () => machine.nvidia }));
vi.mock('#main/runtime/install/torch-variant.ts', async (original) => ({
  ...(await original<object>()),
  runtimeRequiredGib: () => machine.requiredGib,
}));
vi.mock('#main/runtime/download/transient-download.ts', async (original) => ({
  ...(await original<object>()),
  // The step runs once without retries, so a fault set by a test shows at the first failure.
  retryTransientDownload: (step: () => Promise<unknown>) => step(),
}));

let outsideFolder: string;
let outside: StandIns;
beforeAll(async () => {
  outsideFolder = await mkdtemp(join(tmpdir(), 'ondrelle-outside-'));
  outside = await startStandIns(outsideFolder, { scale: 0.01 });
  trust(outside.certificate);
});
afterAll(async () => {
  await outside.close();
  await rm(outsideFolder, { recursive: true });
});

/**
 * What a test holds of one start. `seen` has the statuses in the order they came, including stages
 * that passed too quickly to be caught by waiting.
 */
interface Started {
  supervisor: BackendSupervisor;
  runtime: ManagedRuntime;
  seen: BackendStatus[];
}
let folder: string;
/**
 * Supervisors are collected as they start, so that a test which fails halfway still has its
 * processes stopped before the folder is removed.
 */
const running: BackendSupervisor[] = [];
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-first-start-'));
  // The servers and `machine` are shared by the whole run; without this reset, one test's faults
  // would reach the next.
  outside.index.manners = {};
  Object.assign(machine, { nvidia: false, requiredGib: 5 });
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(async () => {
  await Promise.all(running.splice(0).map((supervisor) => supervisor.shutdown()));
  await rm(folder, { recursive: true });
});

/** The application on this test's profile, up to the point where it has found what it needs or says what is missing. */
async function start(env: NodeJS.ProcessEnv = {}): Promise<Started> {
  const options: SupervisorOptions = {
    env: { ...process.env, ...outside.env, KESTRANE_PORT: String(await freePort()), ...env },
    platform: process.platform,
    home: folder,
    buildCommit: '',
    version: '1.2.3',
    userData: folder,
    appFolder: folder,
  };
  const location = new RuntimeLocationStore(folder, process.platform, outside.bundle);
  const scopedRoot = () => location.scopedRoot;
  // Supervisor and runtime need each other: the supervisor calls the factory below with itself as
  // owner, and the factory keeps the result here for the return value.
  let runtime!: ManagedRuntime;
  const supervisor = new BackendSupervisor({
    ...options,
    scopedRoot,
    runtime: (owner) =>
      (runtime = new ManagedRuntime(owner, {
        ...options,
        scopedRoot,
        arch: process.arch,
        sources: outside.sources,
        bundle: outside.bundle,
        location,
        earlierRuntimes: [],
      })),
  });
  running.push(supervisor);
  const seen: BackendStatus[] = [];
  // Subscribing comes before the start, otherwise the first stage, `attaching`, could be missed.
  supervisor.subscribe((status) => seen.push(status));
  await supervisor.start();
  return { supervisor, runtime, seen };
}

/**
 * Waits up to 25 seconds for a stage and gives back the status that had it. If the stage doesn't
 * come, the supervisor's log becomes the message of the failure.
 */
const reaches = ({ supervisor }: Started, stage: BackendStage) =>
  vi.waitFor(
    () => {
      expect(supervisor.status, supervisor.log.all.join('\n')).toMatchObject({ stage });
      return supervisor.status;
    },
    { timeout: 25_000, interval: 20 },
  );
/**
 * Drops a value that equals the one just before it, but keeps a later return: a, a, b, a becomes
 * a, b, a. That is how `attaching` can appear twice in one start.
 */
const different = <Value>(values: readonly Value[]) => values.filter((value, at) => value !== values[at - 1]);

test('a first start leads from the choice to speech, and the second one goes straight there', async () => {
  const first = await start();
  expect(await reaches(first, 'setup_required')).toMatchObject({
    runtimePath: join(folder, 'runtime'),
    runtimeCustom: false,
    runtimeRegion: 'auto',
    setupRequiredGib: 5,
  });
  // Hardware and free space may arrive after the stage itself, so they are polled for.
  await expect
    .poll(() => first.supervisor.status)
    .toMatchObject({
      setupHardware: { build: 'cpu' },
      runtimeFreeGib: expect.any(Number) as number,
    });

  await first.runtime.setupRuntime();
  await reaches(first, 'ready');
  const installing = first.seen.filter(({ stage }) => stage === 'installing');
  expect(different(installing.map(({ setupPhase }) => setupPhase))).toEqual([
    'checking',
    'downloading_uv',
    'installing_deps',
    'verifying',
  ]);
  expect(installing.at(-1)?.setupProgress).toMatchObject({ downloadsComplete: true });
  expect(different(first.seen.map(({ stage }) => stage))).toEqual([
    'attaching',
    'setup_required',
    'installing',
    'attaching',
    'starting',
    'ready',
  ]);
  await first.supervisor.shutdown();

  // The count is kept to show that the second start fetches nothing at all.
  const asked = outside.index.requests.length;
  const second = await start();
  await reaches(second, 'ready');
  expect(different(second.seen.map(({ stage }) => stage))).toEqual(['attaching', 'starting', 'ready']);
  expect(outside.index.requests.length).toBe(asked);
  expect(existsSync(join(folder, 'runtime/project/.runtime-installing'))).toBe(false);
  await second.supervisor.shutdown();

  // Installing again would not change the system's mind.
  await chmod(await realpath(join(folder, 'runtime/project/.venv/bin/python')), 0o644);
  const third = await start();
  // Python has lost its right to be executed, and this ends in `failed`, not in an offer to set up
  // the runtime again.
  expect(await reaches(third, 'failed')).toMatchObject({
    managed: true,
    failure: { code: 'EXEC_REFUSED', program: 'python', programLocation: 'runtime' },
  });
});

test('a quit in the middle leaves an installation that the next start continues by itself', async () => {
  const first = await start();
  // The stalled wheel holds the installation at a known point for as long as the test needs.
  outside.index.manners = { fault: (path) => (path.includes('/scipy-') ? 'stalls' : undefined) };
  outside.index.requests.length = 0;
  const installation = first.runtime.setupRuntime();
  await vi.waitFor(() => expect(outside.index.requests.join()).toContain('/scipy-'), 20_000);
  // The shutdown has to come before the wait for the installation, which would otherwise hang on
  // the stalled download. Being cut off this way does not make `setupRuntime` reject.
  await first.supervisor.shutdown();
  await installation;
  expect(first.supervisor.status.stage).toBe('idle');
  expect(await first.supervisor.setupLog.read()).toContain('Application closing during setup');

  // Nothing was ever whole, so nothing is told as a repair that has failed.
  outside.index.manners = { fault: (path) => (path.endsWith('.whl') ? 404 : undefined) };
  // This start takes up the installation without a call of `setupRuntime`, and meets a 404 for
  // each wheel it asks for.
  const unlucky = await start();
  await vi.waitFor(() => expect(unlucky.supervisor.status.message).toBeTruthy(), 20_000);
  expect(unlucky.supervisor.status).not.toHaveProperty('runtimeRepairFailed');
  await unlucky.supervisor.shutdown();

  outside.index.manners = {};
  const second = await start();
  await reaches(second, 'ready');
  // `setup_required` was passed through with the mark of an interruption, although nobody had to
  // act on it.
  expect(second.seen.find(({ stage }) => stage === 'setup_required')).toMatchObject({ runtimeInterrupted: true });
});

test('a failed installation says what stood in the way, and can be tried again', async () => {
  const started = await start();
  // Only paths under `/uv/` fail, so the installation stops in its first download and the reported
  // phase must be that one.
  outside.index.manners = { fault: (path) => (path.startsWith('/uv/') ? 404 : undefined) };
  await started.runtime.setupRuntime();
  expect(await reaches(started, 'setup_required')).toMatchObject({
    runtimeInterrupted: true,
    message: 'uv installer download failed (404)',
    failure: { stage: 'setup_required', setupPhase: 'downloading_uv' },
  });
  const failures = () => 'Taken back';
  const report = reportHandlers(started.supervisor, { version: '', commit: '' }, vi.fn(), {} as ShellKey, failures);
  // `[^]*` also runs across line breaks, so this checks the order of the parts: the phase, the
  // text from `failures`, then the log of the attempt.
  expect(await report?.getSetupDiagnostics?.({} as Caller)).toMatch(
    /phase: downloading_uv[^]*Taken back[^]*Setup attempt/,
  );
  outside.index.manners = {};
  await started.runtime.cleanSetupRuntime();
  await reaches(started, 'ready');
});

test('where the large build does not arrive, the small one is offered and installs', async () => {
  machine.nvidia = true;
  // Only the torch wheel of the CUDA build breaks off; the CPU build comes from another path and
  // stays available.
  outside.index.manners = { fault: (path) => (path.startsWith('/whl/cu128/torch-') ? 'breaks' : undefined) };
  const started = await start();
  await started.runtime.setupRuntime();
  expect(await reaches(started, 'setup_required')).toMatchObject({
    cpuSetupAvailable: true,
    failure: { code: 'RUNTIME_DOWNLOAD_INTERRUPTED' },
  });
  await started.runtime.setupRuntimeOnCpu();
  await reaches(started, 'ready');
  // The choice of the CPU is written to the user's settings, and the project notes which build it
  // holds, so both agree at a later start.
  expect(await readFile(join(folder, '.config/kestrane/env'), 'utf8')).toBe('KESTRANE_TORCH_VARIANT=cpu\n');
  expect(await readFile(join(folder, 'runtime/project/.runtime-torch'), 'utf8')).toBe('cpu');
});

test('a runtime that has been damaged is mended without being asked, once', async () => {
  const first = await start();
  await first.runtime.setupRuntime();
  await reaches(first, 'ready');
  await first.supervisor.shutdown();
  const module = join(folder, 'runtime/project/.venv/lib/python3.11/site-packages/torch');
  // The package disappears while the marks of a finished installation stay, so the runtime looks
  // ready until it is inspected.
  await rm(module, { recursive: true });

  const second = await start();
  await reaches(second, 'ready');
  expect(existsSync(module)).toBe(true);
  await rm(module, { recursive: true });
  // The same damage after one repair is not mended again: the restart comes back with
  // `setup_required` and says that the repair failed.
  await second.supervisor.restart();
  expect(second.supervisor.status).toMatchObject({ stage: 'setup_required', runtimeRepairFailed: true });
});

test('a server that this computer does not trust is named as such', async () => {
  const started = await start({ SSL_CERT_FILE: undefined, NODE_EXTRA_CA_CERTS: undefined });
  await started.runtime.setupRuntime();
  const { failure, message, logTail } = await reaches(started, 'setup_required');
  // The cause is worked out from the error code together with the message and the last lines of
  // the log.
  expect(failureGuidance(failure!.code, { message, logLines: logTail })).toMatchObject({ cause: 'certificate' });
});

test('too small a disk is told with what is needed, before anything is fetched', async () => {
  machine.requiredGib = 1e6;
  const started = await start();
  // Emptied after the start, so that whatever is in the list at the end was asked for by the
  // setup.
  outside.index.requests.length = 0;
  await started.runtime.setupRuntime();
  expect(await reaches(started, 'setup_required')).toMatchObject({
    setupIssue: 'space',
    setupRequiredGib: 1e6,
    failure: { code: 'DISK_FULL' },
  });
  expect(outside.index.requests).toEqual([]);
});

test('while the drive with the chosen folder is away, nothing is made in its place', async () => {
  const drive = join(folder, 'drive');
  await mkdir(drive);
  const first = await start();
  // The shutdown below comes before the folder is removed, so that no running part writes into it
  // again.
  const { path } = await first.runtime.setRuntimeLocation(drive);
  await first.supervisor.shutdown();
  await rm(drive, { recursive: true });

  const second = await start();
  await second.runtime.setupRuntime();
  expect(second.supervisor.status).toMatchObject({ stage: 'setup_required', runtimeAway: path });
  // There is no free space to report for a drive that isn't there.
  expect(second.supervisor.status).not.toHaveProperty('runtimeFreeGib');
  expect(existsSync(drive)).toBe(false);
});

test('a cancelled installation waits for the user, also after a new start, and goes on from where it was', async () => {
  const started = await start();
  outside.index.requests.length = 0;
  outside.index.manners = { fault: (path) => (path.includes('/scipy-') ? 'stalls' : undefined) };
  const installation = started.runtime.setupRuntime();
  // A second call during an installation returns without starting another or disturbing the first,
  // which is still stalled.
  await started.runtime.setupRuntime();
  expect(started.supervisor.status.stage).toBe('installing');
  await vi.waitFor(() => expect(outside.index.requests.join()).toContain('/scipy-'), 20_000);
  // A restart during setup acts as the cancellation; only then can the first call settle.
  await started.supervisor.restart();
  await installation;
  expect(started.supervisor.status).toMatchObject({ stage: 'setup_required', runtimeInterrupted: true });
  // The user wanted this stop, so it is kept as an interruption and not as a failure.
  expect(started.supervisor.status).not.toHaveProperty('failure');
  await started.supervisor.shutdown();

  outside.index.manners = {};
  const second = await start();
  // After a quit the next start goes on by itself; after a cancellation it stays here until
  // `setupRuntime` is called.
  expect(second.supervisor.status).toMatchObject({ stage: 'setup_required', runtimeInterrupted: true });
  await second.runtime.setupRuntime();
  await reaches(second, 'ready');
  expect(await started.supervisor.setupLog.read()).toContain(
    'Setup cancelled by restart; completed downloads retained',
  );
});
