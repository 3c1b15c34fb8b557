import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { trust } from '#tests/support/first-start/certificate.ts';
import { hostOf, install } from '#tests/support/first-start/installing.ts';
import { startProxy } from '#tests/support/first-start/proxy-server.ts';
import { startStandIns } from '#tests/support/first-start/stand-ins.ts';

const SECRET = 'hush-hush';
/** Packages are smaller here than those that are worth several connections. */
vi.mock('#main/runtime/download/prefetch/plan.ts', async (original) => {
  const plan = await original<typeof import('#main/runtime/download/prefetch/plan.ts')>();
  return { ...plan, PREFETCH_MIN_BYTES: 100_000 };
});

test('everything comes through a proxy with a password, large packages over several connections', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-proxied-'));
  const outside = await startStandIns(folder, { scale: 0.02, host: 'packages.test' });
  const proxy = await startProxy(`someone:${SECRET}`);
  onTestFinished(async () => {
    await Promise.all([outside.close(), proxy.close()]);
    await rm(folder, { recursive: true });
  });
  trust(outside.certificate);
  // The mirror wins the race for a sample, has other files then, and is left for the origin.
  outside.index.manners.fault = (path) => {
    const racing = outside.index.requests.filter((asked) => asked.endsWith('.whl')).length <= 2;
    if (path.startsWith('/pypi/')) return racing ? undefined : 'lies';
    return racing && path.endsWith('.whl') ? 503 : undefined;
  };

  const host = hostOf(outside, {
    HTTPS_PROXY: `http://someone:${SECRET}@127.0.0.1:${proxy.port}`,
    KESTRANE_TORCH_VARIANT: 'default',
  });
  const { lines } = await install(outside, join(folder, 'runtime/project'), { host, region: 'auto' });
  const said = lines.join('\n');
  expect(said).toMatch(/PyPI speed check: \S+ no answer, \S+ \d+ ms/);
  expect(said).toMatch(/Fetched torch in/);
  expect(said).toMatch(/The mirror has another scipy than the lock names/);
  expect(said).toMatch(/Mirror download failed .*; retrying from packages\.test/);
  expect(said).not.toContain(SECRET);
  const torch = outside.wheels.find(({ version }) => version === '2.10.0+cu128')!;
  expect(
    outside.index.requests.filter((path) => path === torch.path),
    said,
  ).toHaveLength(1);
  expect(new Set(proxy.targets)).toEqual(new Set([`packages.test:${outside.index.port}`]));
  expect((await readdir(join(folder, 'runtime'))).toSorted()).not.toContain('.wheel-prefetch');
});
