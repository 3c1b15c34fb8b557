import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { checkSetupConnection, setupProbeUrl } from '#main/runtime/setup/connection-check.ts';
import type { Fault } from '#tests/support/first-start/index-server.ts';
import { startStandIns, type StandIns } from '#tests/support/first-start/stand-ins.ts';

let folder: string;
let outside: StandIns;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-connection-'));
  outside = await startStandIns(folder, { scale: 0.01 });
});
afterAll(async () => {
  await outside.close();
  await rm(folder, { recursive: true });
});

const sample = (activePackage: string, downloadHost: string, env: NodeJS.ProcessEnv = {}) => {
  const host: RuntimeHost = { platform: 'linux', arch: process.arch, home: folder, env };
  const { bundle, sources } = outside;
  return setupProbeUrl({ ...host, bundle, sources }, { completedDownloads: 0, activePackage, downloadHost });
};

test('the sample is the file that is being fetched, from where it comes', async () => {
  const { port } = outside.index;
  expect(await sample('SciPy', `127.0.0.1:${port}`)).toMatch(/^https:\/\/127\.0\.0\.1:\d+\/packages\/.*\/scipy-/);
  expect(await sample('scipy', `localhost:${port}`)).toMatch(/^https:\/\/localhost:\d+\/pypi\/packages\/.*\/scipy-/);
  expect(await sample('torch', `localhost:${port}`, { KESTRANE_TORCH_VARIANT: 'default' })).toContain('/whl/cu128/');
  // For the CPU variant this host gives no sample, and neither does a host that belongs to none of
  // the sources.
  expect(await sample('torch', `localhost:${port}`, { KESTRANE_TORCH_VARIANT: 'cpu' })).toBeUndefined();
  expect(await sample('scipy', 'elsewhere.test')).toBeUndefined();
});

test('a connection is measured with a small piece, and what is wrong with it has a name', async () => {
  const url = (await sample('scipy', `127.0.0.1:${outside.index.port}`))!;
  const check = (fault?: Fault, signal?: AbortSignal) => {
    // At 1,000,000 bytes a second the sample of 262,144 bytes takes about 0.26 seconds, which
    // leaves the break time to fall within it.
    outside.index.manners = { fault: () => fault, ...(fault === 'breaks' && { bytesPerSecond: 1_000_000 }) };
    return checkSetupConnection(url, { env: outside.env, platform: 'linux' }, signal);
  };
  expect(await check('whole')).toMatchObject({ status: 'ok', bytes: 262_144, host: new URL(url).host });
  expect(await check(403)).toMatchObject({ bytes: 0, error: 'Error: Download server answered HTTP 403' });
  expect(await check('breaks')).toMatchObject({ error: 'Error: Download connection closed during the sample' });
  // The address redirects to itself, so following it ends only at the limit on redirects.
  expect(await check({ redirect: url })).toMatchObject({ error: 'Error: Too many redirects' });
  expect(await check({ redirect: url.replace('https', 'http') })).toMatchObject({
    error: 'Error: Download check requires HTTPS',
  });
  // A stalled answer doesn't end by itself; the signal ends it after 300 ms, and the result is
  // still a status, not a rejection.
  expect(await check('stalls', AbortSignal.timeout(300))).toMatchObject({
    status: 'failed',
    error: 'Connection check timed out or was cancelled',
  });
});
