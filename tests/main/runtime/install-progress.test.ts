import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { SetupProgressTracker } from '#main/runtime/setup/setup-progress.ts';
import { trust } from '#tests/support/first-start/certificate.ts';
import { hostOf, install, plainRunner } from '#tests/support/first-start/installing.ts';
import { startStandIns, type StandIns } from '#tests/support/first-start/stand-ins.ts';

/** Packages are smaller here than those that are worth several connections. */
vi.mock('#main/runtime/download/prefetch/plan.ts', async (original) => ({
  ...(await original<object>()),
  PREFETCH_MIN_BYTES: 100_000,
}));

let folder: string;
let outside: StandIns;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-progress-'));
  outside = await startStandIns(folder, { scale: 0.02 });
  trust(outside.certificate);
});
afterAll(async () => {
  await outside.close();
  await rm(folder, { recursive: true });
});

test.each(['cpu', 'default'])('the bar of the %s build only grows, and is full at the end', async (variant) => {
  const progress = new SetupProgressTracker();
  const shown: number[] = [];
  const look = () => {
    const { downloadsComplete, downloadedBytes = 0, totalBytes } = progress.snapshot();
    if (totalBytes)
      shown.push(downloadsComplete ? 100 : Math.min(99, Math.round((downloadedBytes / totalBytes) * 100)));
  };
  const told =
    <Args extends unknown[]>(what: (...args: Args) => void) =>
    (...args: Args) => {
      what(...args);
      look();
    };
  const log = told((line: string) => progress.ingest(line));
  const host = hostOf(outside, { KESTRANE_TORCH_VARIANT: variant });
  const run = plainRunner(host, new AbortController().signal, log);
  await install(outside, join(folder, variant, 'project'), {
    host,
    run,
    downloads: {
      log,
      step: told((due, later) => progress.beginStep(due, later)),
      due: told((packages) => progress.addDue(packages)),
      transfer: told((name, received, total) => progress.observeTransfer(name, received, total)),
      pypiHost() {},
    },
  });
  expect(shown).toEqual(shown.toSorted((a, b) => a - b));
  expect(shown.at(-1)).toBe(100);
  expect(shown.filter((percent) => percent < 100).length).toBeGreaterThan(5);
});
