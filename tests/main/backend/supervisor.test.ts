import { spawn } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { HeldBackend } from '#main/backend/backend-control.ts';
import { setBackendOnlyEnv } from '#main/backend/environment.ts';
import { reportHandlers } from '#main/backend/handlers.ts';
import { Maintenance } from '#main/backend/maintenance.ts';
import { BackendSupervisor, type SupervisorOptions } from '#main/backend/supervisor.ts';
import { FOLDER_SHARED, FOLDER_TAKEN, holderIn } from '#node/files/folder-holder.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';
import type { BackendStage, BackendStatus } from '#shared/wire/backend.ts';
import type { Caller, ShellKey } from '#shell/port.ts';

const config = vi.hoisted(() => ({ port: 3900 }));
vi.mock('#shared/config/app-config.ts', async (original) => ({
  ...(await original<object>()),
  get DEFAULT_BACKEND_PORT() {
    return config.port;
  },
}));

const SMALL_BACKEND = join(import.meta.dirname, 'small-backend.mjs');
const FAST = { probe: 300, readinessPoll: 20, supervisionPoll: 40, replacementGrace: 150, replacementPoll: 30 };

let folder: string;
let port: number;
let base: string;
const supervisors: BackendSupervisor[] = [];
const seen: BackendStatus[] = [];

function supervise(env: NodeJS.ProcessEnv = {}, options: Partial<SupervisorOptions> = {}): BackendSupervisor {
  const supervisor = new BackendSupervisor({
    env: {
      PATH: process.env['PATH'],
      KESTRANE_PORT: String(port),
      KESTRANE_DATA_DIR: join(folder, 'data'),
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SMALL_BACKEND]),
      ...env,
    },
    platform: process.platform,
    home: folder,
    buildCommit: 'abc',
    version: '1.2.3',
    userData: folder,
    appFolder: join(folder, 'dist'),
    timing: FAST,
    ...options,
  });
  supervisors.push(supervisor);
  supervisor.subscribe((status) => seen.push(status));
  return supervisor;
}

const reaches = (supervisor: BackendSupervisor, stage: BackendStage) =>
  vi.waitFor(
    () => {
      expect(supervisor.status.stage).toBe(stage);
      return supervisor.status;
    },
    { timeout: 25_000, interval: 10 },
  );
const tell = (what: string) => fetch(`${base}/do?${what}`);
const stages = () => seen.map((status) => status.stage).filter((stage, index, all) => stage !== all[index - 1]);
const alive = (pid: number) => {
  try {
    process.kill(pid, 0);
    return !/^State:\s+Z/m.test(readFileSync(`/proc/${pid}/status`, 'utf8'));
  } catch {
    return false;
  }
};

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'supervisor-'));
  const probe = createServer();
  await new Promise<void>((done) => probe.listen(0, '127.0.0.1', done));
  ({ port } = probe.address() as AddressInfo);
  base = `http://127.0.0.1:${port}`;
  await new Promise((done) => probe.close(done));
  seen.length = 0;
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(async () => {
  await Promise.all(supervisors.splice(0).map((supervisor) => supervisor.shutdown()));
  rmSync(folder, { recursive: true });
});

test('in the place of a data folder whose drive is away, no backend begins a new library', async () => {
  const data = join(folder, 'drive/data');
  mkdirSync(data, { recursive: true });
  const supervisor = supervise({ KESTRANE_DATA_DIR: data });
  await supervisor.knownFolder.remember(data, 'of the folder on the drive');
  await supervisor.start();
  expect(supervisor.status).toMatchObject({ stage: 'failed', dataAway: data });
  writeFileSync(join(data, 'kestrane.db'), '');
  await supervisor.start();
  expect(await reaches(supervisor, 'ready')).not.toHaveProperty('dataAway');
});

test('a data folder that goes while the backend works in it is asked for, and nothing begins in its place', async () => {
  const data = join(folder, 'data');
  mkdirSync(data);
  writeFileSync(join(data, 'kestrane.db'), '');
  const supervisor = supervise();
  await supervisor.start();
  await reaches(supervisor, 'ready');
  renameSync(data, `${data}-pulled`);
  expect(await reaches(supervisor, 'failed')).toMatchObject({ dataAway: data });
  await supervisor.restart();
  expect(supervisor.status).toMatchObject({ stage: 'failed', dataAway: data });
  renameSync(`${data}-pulled`, data);
  await supervisor.restart();
  await reaches(supervisor, 'ready');
});

test('a data folder that was in use is asked for at the next start, also where something else shows in its place', async () => {
  const data = join(folder, 'data');
  mkdirSync(data);
  writeFileSync(join(data, 'kestrane.db'), '');
  const first = supervise();
  await first.start();
  await reaches(first, 'ready');
  const note = join(folder, 'data-folder.json');
  const known = await vi.waitFor(() => JSON.parse(readFileSync(note, 'utf8')) as object, { timeout: 25_000 });
  await first.shutdown();
  renameSync(data, `${data}-pulled`);
  const next = supervise();
  await next.start();
  expect(next.status).toMatchObject({ stage: 'failed', dataAway: data });
  expect(next.status).not.toHaveProperty('dataPinned');

  // What lay there before the drive was hung over it.
  mkdirSync(data);
  writeFileSync(join(data, 'kestrane.db'), '');
  writeFileSync(note, JSON.stringify({ ...known, mount: data }));
  await next.restart();
  expect(next.status).toMatchObject({ stage: 'failed', dataAway: data, dataPinned: true });
  // A copy from a backup.
  writeFileSync(note, JSON.stringify(known));
  await next.restart();
  await reaches(next, 'ready');
});

test.each([
  ['what a backend of one’s own begins where its data folder was is nothing to go on with', false],
  ['a copy from a backup that takes the place of the data folder opens at the next start', true],
])('%s', async (_, isCopy) => {
  const data = join(folder, 'data');
  mkdirSync(data);
  const supervisor = supervise();
  await supervisor.start();
  await reaches(supervisor, 'ready');
  await vi.waitFor(() => readFileSync(join(folder, 'data-folder.json')), { timeout: 25_000 });
  const other = join(folder, 'other');
  mkdirSync(other);
  writeFileSync(join(other, 'kestrane.db'), '');
  if (isCopy) utimesSync(join(other, 'kestrane.db'), 1, 1);
  renameSync(data, `${data}-gone`);
  renameSync(other, data);
  expect((await reaches(supervisor, 'failed')).dataReplaced ?? false).toBe(isCopy);
  await supervisor.restart();
  await reaches(supervisor, isCopy ? 'ready' : 'failed');
});

test('a data folder that goes is also asked for when that can not be noted for the next start', async () => {
  const supervisor = supervise();
  vi.spyOn(supervisor.knownFolder, 'miss').mockRejectedValue(new Error('The disk is full'));
  const data = join(folder, 'data');
  mkdirSync(data);
  await supervisor.start();
  await reaches(supervisor, 'ready');
  renameSync(data, `${data}-pulled`);
  expect(await reaches(supervisor, 'failed')).toMatchObject({ dataAway: data });
});

test('a data folder in which another computer or account works is left to it, and that one is told', async () => {
  const data = join(folder, 'data');
  mkdirSync(data);
  const holder = { machine: 'another', computer: 'studio-2', run: '1', ended: false };
  writeFileSync(holderIn(data), JSON.stringify(holder));
  const supervisor = supervise({ SMALL_BACKEND: `exit=${FOLDER_TAKEN}` });
  await supervisor.start();
  expect(await reaches(supervisor, 'failed')).toMatchObject({ dataHeldBy: 'studio-2' });
  const second = supervise({ SMALL_BACKEND: `exit=${FOLDER_SHARED}` });
  await second.start();
  expect(await reaches(second, 'failed')).toMatchObject({ dataShared: true });
});

test('starts the backend, gives it its own secrets, and leaves nothing behind', async () => {
  setBackendOnlyEnv({ ONDRELLE_ACCOUNT_BRIDGE_TOKEN: 'for the backend' });
  const supervisor = supervise({ PYTHONPATH: '/elsewhere' });
  await supervisor.start();
  expect(await reaches(supervisor, 'ready')).toMatchObject({ managed: true, remote: false, baseUrl: base, port });
  expect(stages()).toEqual(['attaching', 'starting', 'ready']);
  const env = (await (await fetch(`${base}/env`)).json()) as NodeJS.ProcessEnv;
  expect(env).toMatchObject({
    ONDRELLE_ACCOUNT_BRIDGE_TOKEN: 'for the backend',
    KESTRANE_DESKTOP_CONTAINED: '1',
    KESTRANE_BUILD_COMMIT: 'abc',
    KESTRANE_DATA_DIR: join(folder, 'data'),
  });
  expect(env['PYTHONPATH']).toBeUndefined();
  expect(process.env['ONDRELLE_ACCOUNT_BRIDGE_TOKEN']).toBeUndefined();
  setBackendOnlyEnv({ ONDRELLE_ACCOUNT_BRIDGE_TOKEN: undefined });

  const { pid } = supervisor.process!;
  await supervisor.shutdown();
  expect(alive(pid!)).toBe(false);
  expect(supervisor.status).toMatchObject({ stage: 'idle', managed: false });
});

test('busy is not a crash: a frozen backend comes back by itself, or is replaced when the user has had enough', async () => {
  const supervisor = supervise();
  await supervisor.start();
  await reaches(supervisor, 'ready');
  const { pid } = supervisor.process!;
  process.kill(pid!, 'SIGSTOP');
  expect(await reaches(supervisor, 'unresponsive')).toMatchObject({
    managed: true,
    message: expect.stringContaining(`busy on port ${port}`) as string,
  });
  process.kill(pid!, 'SIGCONT');
  expect((await reaches(supervisor, 'ready')).message).toBeUndefined();

  process.kill(pid!, 'SIGSTOP');
  await reaches(supervisor, 'unresponsive');
  await supervisor.restart();
  await reaches(supervisor, 'ready');
  expect(alive(pid!)).toBe(false);
});

test('a backend that answers badly is unhealthy until it answers well', async () => {
  const supervisor = supervise();
  await supervisor.start();
  await reaches(supervisor, 'ready');
  await tell('health=degraded');
  expect(await reaches(supervisor, 'failed')).toMatchObject({ diagnosis: 'unhealthy' });
  await tell('health=ok');
  expect((await reaches(supervisor, 'ready')).diagnosis).toBeUndefined();
  await tell('health=degraded');
  await reaches(supervisor, 'failed');
  await supervisor.restart();
  await reaches(supervisor, 'ready');
});

test('a crash is told with its last lines, survives the application, and restart leads out of it', async () => {
  const onCrash = vi.fn();
  const supervisor = supervise({}, { onCrash });
  await supervisor.start();
  await reaches(supervisor, 'ready');
  await tell('print=first+line&exit=3');
  const status = await reaches(supervisor, 'crashed');
  expect(status).toMatchObject({
    managed: true,
    exitCode: 3,
    exitSignal: null,
    message: 'Backend exited unexpectedly (exit code 3). Last output: first line',
    failure: { code: 'UNCLASSIFIED', exitCode: 3, hadWorked: true },
    lastCrash: { exitCode: 3, version: '1.2.3', acknowledged: false },
  });
  expect(onCrash.mock.calls).toEqual([[status.lastCrash]]);
  expect(supervise().status.lastCrash).toMatchObject({ exitCode: 3 });
  expect(supervisor.acknowledgeLastCrash()).toMatchObject({ acknowledged: true });

  await supervisor.restart();
  expect(await reaches(supervisor, 'ready')).not.toHaveProperty('exitCode');
  await tell('signal=SIGSEGV');
  expect(await reaches(supervisor, 'crashed')).toMatchObject({
    exitCode: null,
    exitSignal: 'SIGSEGV',
    failure: { code: 'NATIVE_ACCESS_VIOLATION' },
  });
  mkdirSync(join(folder, 'data'), { recursive: true });
  writeFileSync(join(folder, 'data/kestrane.log'), 'Work 1 (dub) begins\n');
  const report = reportHandlers(supervisor, { version: '', commit: '' }, vi.fn(), {} as ShellKey, () => '');
  expect(await report?.getSetupDiagnostics?.({} as Caller)).toMatch(/"SIGSEGV"[^]*Work 1 \(dub\) begins/);
});

test('a backend that broke down over work that nobody waits for is started again, unless it never gets well', async () => {
  const file = join(folder, 'start');
  writeFileSync(file, '');
  const command = ['/bin/sh', '-c', `SMALL_BACKEND="$(cat '${file}')" exec '${process.execPath}' '${SMALL_BACKEND}'`];
  const supervisor = supervise({ KESTRANE_BACKEND_CMD: JSON.stringify(command) });
  await supervisor.start();
  await reaches(supervisor, 'ready');
  for (const next of ['', 'exit=4']) {
    const { pid } = supervisor.process!;
    await tell('work=yes');
    await expect.poll(() => supervisor.link.unattendedWork).toBe(true);
    writeFileSync(file, next);
    await tell('exit=3');
    // One that ends at once may never be seen.
    if (next) break;
    await vi.waitFor(() => expect(supervisor.process?.pid ?? pid).not.toBe(pid), { timeout: 25_000 });
    await reaches(supervisor, 'ready');
  }
  expect(await reaches(supervisor, 'crashed')).toMatchObject({ exitCode: 4 });
});

test('the engine of a source checkout can go on without its graphics device after a crash', async () => {
  const python = join(folder, '.venv/bin/python');
  mkdirSync(join(folder, '.venv/bin'), { recursive: true });
  writeFileSync(python, `#!/bin/sh\nexec '${process.execPath}' '${SMALL_BACKEND}'\n`, { mode: 0o755 });
  mkdirSync(join(folder, 'backend'));
  for (const file of ['backend/main.py', 'pyproject.toml']) writeFileSync(join(folder, file), '');
  mkdirSync(join(folder, 'data'));
  const settings = join(folder, 'data/prefs.json');
  writeFileSync(settings, '{"theme":"dark","env.KESTRANE_DEVICE":"cuda"}');
  const supervisor = supervise({ KESTRANE_BACKEND_CMD: '' });
  await supervisor.start();
  await reaches(supervisor, 'ready');
  await expect(supervisor.restartOnCpu()).rejects.toThrow('only available after the local engine crashed');
  await tell('exit=1');
  expect(await reaches(supervisor, 'crashed')).toMatchObject({ cpuRestartAvailable: true });
  await supervisor.restartOnCpu();
  await reaches(supervisor, 'ready');
  expect(JSON.parse(readFileSync(settings, 'utf8'))).toEqual({ theme: 'dark', compute_device: 'cpu' });
});

test('another instance that takes over the port ends the matter', async () => {
  const supervisor = supervise();
  supervisor.timing.replacementGrace = 30_000;
  await supervisor.start();
  await reaches(supervisor, 'ready');
  await tell('exit=0');
  await reaches(supervisor, 'attaching');
  const other = spawn(process.execPath, [SMALL_BACKEND], { env: { KESTRANE_PORT: String(port) } });
  expect(await reaches(supervisor, 'ready')).toMatchObject({ managed: false });
  expect(supervisor.status).not.toHaveProperty('exitCode');
  expect(supervisor.status).not.toHaveProperty('lastCrash');
  // The next one is not ours: it may be busy, and when it is gone nothing of ours has crashed.
  other.kill('SIGKILL');
  expect((await reaches(supervisor, 'crashed')).message).toBe(`The external backend at ${base} stopped answering.`);
});

test('a port held by another program', async () => {
  const other = http.createServer((_, response) => response.end('something else'));
  await new Promise<void>((done) => other.listen(port, '127.0.0.1', done));
  const supervisor = supervise();
  await supervisor.start();
  const status = await reaches(supervisor, 'port_in_use');
  expect(status).toMatchObject({ exitCode: 78, failure: { code: 'PORT_IN_USE' } });
  expect(status).not.toHaveProperty('lastCrash');
  other.closeAllConnections();
  await new Promise((done) => other.close(done));
  await supervisor.restart();
  await reaches(supervisor, 'ready');
});

describe('the built-in service', () => {
  const builtIn = () => {
    config.port = port;
    const own = { KESTRANE_PORT: '', KESTRANE_BACKEND_CMD: '' };
    return supervise(own, { defaultCommand: [process.execPath, SMALL_BACKEND] });
  };

  test('avoids a taken port, and can go on without the graphics device after a crash', async () => {
    const other = http.createServer((_, response) => response.end('something else'));
    await new Promise<void>((done) => other.listen(port, '127.0.0.1', done));
    const supervisor = builtIn();
    await supervisor.start();
    expect(await reaches(supervisor, 'ready')).toMatchObject({ managed: true, port: port + 1000 });
    await fetch(`${supervisor.baseUrl}/do?signal=SIGSEGV`);
    expect(await reaches(supervisor, 'crashed')).toMatchObject({ cpuRestartAvailable: true });
    other.closeAllConnections();
    other.close();
  });

  test('opens a library that somebody puts in the place of its own, once it was told', async () => {
    const data = join(folder, 'data');
    mkdirSync(data);
    writeFileSync(join(data, 'kestrane.db'), '');
    const supervisor = builtIn();
    await supervisor.start();
    await reaches(supervisor, 'ready');
    await vi.waitFor(() => readFileSync(join(folder, 'data-folder.json')), { timeout: 25_000 });
    renameSync(data, `${data}-old`);
    cpSync(`${data}-old`, data, { recursive: true });
    expect(await reaches(supervisor, 'failed')).toMatchObject({ dataAway: data, dataReplaced: true });
    await supervisor.restart();
    expect(await reaches(supervisor, 'ready')).not.toHaveProperty('dataReplaced');
  });

  test('keeps away from that of another instance, which works in another library', async () => {
    const env = { KESTRANE_PORT: String(port), KESTRANE_DATA_DIR: join(folder, 'other') };
    const other = spawn(process.execPath, [SMALL_BACKEND], { env });
    await vi.waitFor(() => fetch(base), { timeout: 25_000 });
    const supervisor = builtIn();
    await supervisor.start();
    expect(await reaches(supervisor, 'ready')).toMatchObject({ managed: true, port: port + 1000 });

    const guest = supervise({ KESTRANE_PORT: '', KESTRANE_BACKEND_CMD: '', KESTRANE_DATA_DIR: env.KESTRANE_DATA_DIR });
    await guest.start();
    expect(await reaches(guest, 'ready')).toMatchObject({ managed: false, port });
    other.kill();
  });

  // Only the system's own user can start programs for others.
  test.skipIf(process.getuid!() !== 0)('keeps away from the backend of another person', async () => {
    const program = ['--input-type=module', '-e', readFileSync(SMALL_BACKEND, 'utf8')];
    const other = spawn(process.execPath, program, { uid: 65_534, cwd: '/', env: { KESTRANE_PORT: String(port) } });
    await vi.waitFor(() => fetch(base), { timeout: 25_000 });
    const supervisor = builtIn();
    await supervisor.start();
    expect(await reaches(supervisor, 'ready')).toMatchObject({ managed: true, port: port + 1000 });
    other.kill();
  });
});

test.each<[string, NodeJS.ProcessEnv, BackendStage, Partial<BackendStatus>]>([
  [
    'a program that is not there',
    { KESTRANE_BACKEND_CMD: '/nowhere/backend' },
    'failed',
    {
      managed: false,
      message:
        'Could not start /nowhere/backend: spawn /nowhere/backend ENOENT. Check that the program exists and can be launched, then try again.',
      failure: expect.objectContaining({ program: 'backend', programLocation: 'custom', errorCode: 'ENOENT' }) as never,
    },
  ],
  [
    'a file that is no program',
    { KESTRANE_BACKEND_CMD: SMALL_BACKEND },
    'failed',
    { failure: expect.objectContaining({ code: 'EXEC_REFUSED', errorCode: 'EACCES' }) as never },
  ],
  [
    'the backend’s own verdict',
    { SMALL_BACKEND: "exit=1&print=FATAL: backend startup failed during 'database': disk I/O error" },
    'crashed',
    {
      message: "Backend failed to start during 'database' (exit code 1): disk I/O error",
      failure: expect.objectContaining({ code: 'BACKEND_STARTUP_FAILED' }) as never,
    },
  ],
  [
    'no answer in time, with something printed',
    {
      KESTRANE_BACKEND_CMD: '["sh", "-c", "echo Loading >&2; exec sleep 60"]',
      KESTRANE_STARTUP_BUDGET_S: '2',
    },
    'failed',
    {
      message: expect.stringContaining('Last output: Loading Slow disks') as never,
      failure: expect.objectContaining({ code: 'STARTUP_TIMEOUT_OUTPUT' }) as never,
    },
  ],
  [
    'no answer and not a word',
    { SMALL_BACKEND: 'listen=never', KESTRANE_STARTUP_BUDGET_S: '0.3' },
    'failed',
    {
      message: expect.stringContaining('kestrane.log) is missing, empty, or unreadable.') as never,
      failure: expect.objectContaining({ code: 'STARTUP_TIMEOUT_SILENT' }) as never,
    },
  ],
  [
    'no backend at all',
    { KESTRANE_BACKEND_CMD: '' },
    'failed',
    { failure: expect.objectContaining({ code: 'BROKEN_VENV' }) as never },
  ],
])('a failed start names its cause: %s', async (_, env, stage, expected) => {
  const supervisor = supervise(env);
  await supervisor.start();
  expect(await reaches(supervisor, stage)).toMatchObject(expected);
});

test('attaches to a backend that runs already, waits for one that is not well yet, and ends neither', async () => {
  const other = spawn(process.execPath, [SMALL_BACKEND], {
    env: { KESTRANE_PORT: String(port), SMALL_BACKEND: 'health=starting' },
  });
  const supervisor = supervise();
  await vi.waitFor(() => fetch(base), { timeout: 25_000 });
  await supervisor.start();
  expect(supervisor.status.stage).toBe('attaching');
  await tell('health=ok');
  expect(await reaches(supervisor, 'ready')).toMatchObject({ managed: false });
  await supervisor.shutdown();
  expect(alive(other.pid!)).toBe(true);
  other.kill();
});

test('data is only taken away from a backend that the host started and has stopped', async () => {
  const supervisor = supervise();
  const maintenance = new Maintenance(supervisor);
  const other = spawn(process.execPath, [SMALL_BACKEND], { env: { KESTRANE_PORT: String(port) } });
  await vi.waitFor(() => fetch(base), { timeout: 25_000 });
  await supervisor.start();
  const work = vi.fn(async (backend: HeldBackend) => {
    await backend.stop();
    return supervisor.status.stage;
  });
  const run = () => maintenance.withOwnBackend('busy', work);
  await expect(run()).rejects.toThrow('backend_not_managed');
  other.kill();
  await new Promise((done) => other.once('exit', done));
  // Of one that isn't there, nobody has to be asked.
  expect(await run()).toBe('idle');

  await supervisor.restart();
  await reaches(supervisor, 'ready');
  const first = run();
  await expect(run()).rejects.toThrow('busy');
  expect(await first).toBe('idle');
  await reaches(supervisor, 'ready');
  work.mockImplementationOnce(async ({ stop }) => {
    await stop();
    throw new Error('disk');
  });
  await expect(run()).rejects.toThrow('disk');
  expect(work).toHaveBeenCalledTimes(3);
  await reaches(supervisor, 'ready');
});

test('only who holds the backend starts it; what others asked for meanwhile comes after', async () => {
  const supervisor = supervise();
  const pids: (number | undefined)[] = [];
  let restarted: Promise<void> | undefined;
  const next = vi.fn(async () => {});
  await supervisor.hold(async (backend) => {
    await backend.start();
    await reaches(supervisor, 'ready');
    pids.push(supervisor.process!.pid);
    await backend.stop();
    restarted = supervisor.restart();
    void supervisor.hold(next);
    await sleep(100);
    expect(supervisor.status.stage).toBe('idle');
    await backend.start();
    await reaches(supervisor, 'ready');
    pids.push(supervisor.process!.pid);
    expect(next).not.toHaveBeenCalled();
  });
  await restarted;
  await expect.poll(() => next).toHaveBeenCalled();
  expect((await reaches(supervisor, 'ready')).managed).toBe(true);
  expect(supervisor.process!.pid).toBe(pids[1]);
  expect(alive(pids[0]!)).toBe(false);
});

test('a quit in the middle of maintenance waits for it, and nothing starts the backend again', async () => {
  const supervisor = supervise();
  const maintenance = new Maintenance(supervisor);
  await supervisor.start();
  await reaches(supervisor, 'ready');
  const steps: string[] = [];
  const work = maintenance.withOwnBackend('busy', async (backend, quit) => {
    await backend.stop();
    steps.push('stopped');
    await new Promise((resolve) => quit.addEventListener('abort', resolve));
    await backend.start();
    await sleep(50);
    steps.push('everything whole');
  });
  await vi.waitFor(() => expect(steps).toEqual(['stopped']), { timeout: 25_000 });
  await Promise.all([maintenance.close(), supervisor.shutdown()]);
  expect(steps).toEqual(['stopped', 'everything whole']);
  await work;
  await supervisor.restart();
  expect(supervisor.status.stage).toBe('idle');
  expect(supervisor.process).toBeUndefined();
  await expect(maintenance.run('busy', async () => {})).rejects.toThrow('busy');
});

test('restarts and quits that cross each other leave one backend or none', async () => {
  const supervisor = supervise();
  await supervisor.start();
  await Promise.all([supervisor.restart(), supervisor.restart(), supervisor.restart()]);
  await reaches(supervisor, 'ready');
  const { pid } = supervisor.process!;
  const restart = supervisor.restart();
  await supervisor.shutdown();
  await restart;
  expect(supervisor.status.stage).toBe('idle');
  expect(supervisor.process).toBeUndefined();
  expect(alive(pid!)).toBe(false);
  await expect(fetch(base)).rejects.toThrow();
});

test('the status tells of an installation what matters in its stage', () => {
  const facts: SetupFacts = {
    runtimeRegion: 'china',
    setupPhase: 'installing_deps',
    setupIssue: 'space',
    setupProgress: { completedDownloads: 2, stalledSeconds: 40 },
  };
  const runtime = { facts: () => facts, prepare: async () => undefined, letGo: async () => true, repair: () => false };
  const supervisor = supervise({}, { runtime: () => runtime });
  supervisor.board.setStage('installing');
  expect(supervisor.status).toMatchObject({ runtimeRegion: 'china', setupPhase: 'installing_deps' });
  expect(supervisor.status).not.toHaveProperty('setupIssue');

  supervisor.board.setStage('setup_required');
  expect(supervisor.status).toMatchObject({
    setupIssue: 'space',
    failure: { code: 'DISK_FULL', region: 'china', setupPhase: 'installing_deps', stalledSeconds: 40 },
  });
});
