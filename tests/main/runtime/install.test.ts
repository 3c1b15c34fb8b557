import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { RuntimeLaunchRefusedError } from '#main/backend/launch-refusal.ts';
import { runtimeInstallInterrupted } from '#main/runtime/install/markers.ts';
import { runtimeProjectReady } from '#main/runtime/install/readiness.ts';
import { trust } from '#tests/support/first-start/certificate.ts';
import { hostOf, install, plainRunner } from '#tests/support/first-start/installing.ts';
import { startStandIns, type StandIns } from '#tests/support/first-start/stand-ins.ts';
import { GIB } from '#shared/utils/sizes.ts';

let folder: string;
let project: string;
let outside: StandIns;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-install-'));
  outside = await startStandIns(folder, { scale: 0.01 });
  trust(outside.certificate);
});
beforeEach(async () => {
  project = join(await mkdtemp(join(folder, 'runtime-')), 'project');
  outside.index.requests = [];
});
afterAll(async () => {
  await outside.close();
  await rm(folder, { recursive: true });
});

const module = (name: string) => join(project, '.venv/lib/python3.11/site-packages', name, '__init__.py');
async function readiness() {
  const why: string[] = [];
  const { sources, bundle } = outside;
  const ready = await runtimeProjectReady({
    host: hostOf(outside),
    sources,
    bundle,
    project,
    onFailure: (detail) => why.push(detail),
  });
  return ready || why;
}

test('a first installation brings everything, and damage is found and mended later', async () => {
  const { phases } = await install(outside, project);
  expect(phases).toEqual(['checking', 'downloading_uv', 'installing_deps', 'verifying']);
  expect(await readiness()).toBe(true);

  await writeFile(module('torch'), '');
  expect(await readiness()).toEqual(['SyntaxError: unexpected end of torch']);
  outside.index.requests = [];
  const again = await install(outside, project);
  expect(again.phases).toEqual(['checking', 'installing_deps', 'verifying']);
  expect(await readiness()).toBe(true);
  expect(outside.index.requests.filter((path) => path.endsWith('.whl') && !path.includes('torch'))).toEqual([]);

  // No broken runtime: to install it once more would change nothing.
  const python = join(project, '.venv/bin/python');
  await rm(python);
  await writeFile(python, '');
  await expect(readiness()).rejects.toBeInstanceOf(RuntimeLaunchRefusedError);
});

test('what a machine lacks is said before anything is fetched', async () => {
  const cpu = hostOf(outside, { KESTRANE_TORCH_VARIANT: 'cpu' });
  /** Goes no further than to the downloads. */
  const begin = (free: number) => {
    const enough = new AbortController();
    const phase = (name: string) => name === 'downloading_uv' && enough.abort(new Error('enough'));
    return install(outside, project, {
      host: cpu,
      freeBytes: () => Promise.resolve(free),
      signal: enough.signal,
      phase,
    });
  };
  await expect(begin(5 * GIB - 1)).rejects.toMatchObject({ code: 'ENOSPC', requiredGib: 5 });
  await expect(begin(5 * GIB)).rejects.toThrow('enough');
  // What an earlier attempt has fetched needs no room again.
  await mkdir(join(project, '../.uv-cache'));
  await writeFile(join(project, '../.uv-cache/package'), 'x');
  await expect(begin(5 * GIB - 1)).rejects.toThrow('enough');

  const intel = { ...cpu, platform: 'darwin', arch: 'x64' } as const;
  const elsewhere = join(folder, 'untouched/project');
  await expect(install(outside, elsewhere, { host: intel })).rejects.toThrow('INTEL_MAC_UNSUPPORTED');
  expect(existsSync(elsewhere)).toBe(false);
  expect(outside.index.requests).toEqual([]);
});

test("a uv that is too old is left alone, and another installer than the published one isn't run", async () => {
  const uv = join(folder, 'old-uv');
  await writeFile(uv, '#!/bin/sh\necho "error: unexpected argument \'--managed-python\'" >&2\nexit 2\n', {
    mode: 0o755,
  });
  const sources = { ...outside.sources, uvInstallerSh: '0'.repeat(64) };
  await expect(install(outside, project, { uv, sources })).rejects.toThrow(/^uv installer download failed/);
  expect(existsSync(join(project, '.tools'))).toBe(false);
});

test('an interpreter that the system refuses to start ends the installation before the packages arrive', async () => {
  const host = hostOf(outside);
  const run = plainRunner(host, new AbortController().signal, () => {});
  const refusing: typeof run = (command, ...more) =>
    command.includes('.python')
      ? Promise.reject(Object.assign(new Error('Could not start it'), { code: 'EACCES', syscall: 'spawn' }))
      : run(command, ...more);
  const failure: unknown = await install(outside, project, { run: refusing }).catch((error: unknown) => error);
  expect(failure).toBeInstanceOf(RuntimeLaunchRefusedError);
  expect(failure).toMatchObject({ message: 'spawn EACCES', program: expect.stringContaining('python3.11') as string });
  expect(outside.index.requests.filter((path) => path.endsWith('.whl'))).toEqual([]);
});

test('the next installation ends a cancelled one, and fetches again what has gone from its cache', async () => {
  const cancel = new AbortController();
  const phase = (name: string) => name === 'verifying' && cancel.abort(new Error('enough'));
  await expect(install(outside, project, { signal: cancel.signal, phase })).rejects.toThrow('enough');
  expect(await runtimeInstallInterrupted(project)).toBe(true);
  expect(await readiness()).toEqual([]);
  await writeFile(module('fastapi'), '');

  outside.index.requests = [];
  await install(outside, project);
  expect(await readiness()).toBe(true);
  expect(outside.index.requests.filter((path) => path.endsWith('.whl'))).toEqual([]);
  expect(await readFile(join(project, '.runtime-torch'), 'utf8')).toBe('cpu');

  // A virus scanner reaches into uv's cache.
  const { path, sha256 } = outside.wheels.find(({ name }) => name === 'faster-whisper')!;
  await rm(join(project, '../.uv-cache/archive-v0', sha256.slice(0, 16), basename(path)));
  await rm(join(project, '.venv'), { recursive: true });
  await expect(install(outside, project)).rejects.toThrow('stopped while importing "faster_whisper"');
  await install(outside, project);
  expect(outside.index.requests.filter((asked) => asked.endsWith('.whl'))).toEqual([path]);
});
