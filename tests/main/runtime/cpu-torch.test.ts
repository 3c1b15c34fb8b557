import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { runtimeProjectReady } from '#main/runtime/install/readiness.ts';
import { trust } from '#tests/support/first-start/certificate.ts';
import { hostOf, install } from '#tests/support/first-start/installing.ts';
import { startStandIns, type StandIns } from '#tests/support/first-start/stand-ins.ts';
import type { Wheel } from '#tests/support/first-start/wheels.ts';

const SEGMENT = 8 << 20;

let folder: string;
let outside: StandIns;
let torch: Wheel;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-cpu-torch-'));
  // Several segments long.
  outside = await startStandIns(folder, { scale: 0.3 });
  trust(outside.certificate);
  torch = outside.wheels.find(({ name, version }) => name === 'torch' && version.endsWith('+cpu'))!;
});
beforeEach(() => {
  outside.index.manners = {};
  outside.index.requests = [];
});
afterAll(async () => {
  await outside.close();
  await rm(folder, { recursive: true });
});

const hostWith = () => hostOf(outside, { KESTRANE_TORCH_VARIANT: 'cpu', KESTRANE_SETUP_CONNECTIONS: '2' });
const ready = (project: string) =>
  runtimeProjectReady({ host: hostWith(), sources: outside.sources, bundle: outside.bundle, project });

test('the build for machines without a card goes on where it was cut off', async () => {
  const { index } = outside;
  const project = join(folder, 'resumed/project');
  const cut = new AbortController();
  index.manners.fault = (path, time) => {
    // Its size and two segments come before: one of them is whole now.
    if (path !== torch.path || time < 4) return undefined;
    cut.abort(new Error('cut off'));
    return 'silent';
  };
  await expect(install(outside, project, { host: hostWith(), signal: cut.signal })).rejects.toThrow('cut off');

  index.manners = {};
  index.sent = 0;
  const received: number[] = [];
  const downloads = {
    log() {},
    step() {},
    due() {},
    transfer(name: string, bytes: number) {
      if (name === 'torch') received.push(bytes);
    },
    pypiHost() {},
  };
  await install(outside, project, { host: hostWith(), downloads });
  expect(await ready(project)).toBe(true);
  expect(received[0]).toBeGreaterThanOrEqual(SEGMENT);
  expect(received.at(-1)).toBe(torch.size);
  expect(index.sent).toBeLessThan(torch.size - SEGMENT / 2);
});

test('without a page that tells what it must be, the build is left to uv', async () => {
  const project = join(folder, 'untold/project');
  // uv asks for the page before and after.
  outside.index.manners.fault = (path, time) => (path === '/whl/cpu/torch/' && time === 2 ? 404 : undefined);
  const { lines } = await install(outside, project, { host: hostWith() });
  expect(lines).toContain(' Downloaded torch');
  expect(await ready(project)).toBe(true);
});
