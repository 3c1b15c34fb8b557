import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { installRuntime } from '#main/runtime/install/install.ts';
import { runtimeProjectReady } from '#main/runtime/install/readiness.ts';
import { runRuntimeProbe } from '#main/runtime/probe.ts';
import type { Runner } from '#main/runtime/runner.ts';
import { trust } from '#tests/support/first-start/certificate.ts';
import { startStandIns, type StandIns } from '#tests/support/first-start/stand-ins.ts';

let folder: string;
let outside: StandIns;
let host: RuntimeHost;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-install-'));
  outside = await startStandIns(folder, { scale: 0.01 });
  trust(outside.certificate);
  host = { env: { ...process.env, ...outside.env }, platform: process.platform, arch: process.arch, home: folder };
});
afterAll(async () => {
  await outside.close();
  await rm(folder, { recursive: true });
});

test('a first installation ends with a runtime that is ready', async () => {
  const project = join(folder, 'runtime/project');
  const { signal } = new AbortController();
  const lines: string[] = [];
  const run: Runner = (command, args, cwd, env, { timeoutMs = 60_000, quiet = false } = {}) =>
    runRuntimeProbe(
      command,
      args,
      cwd,
      { ...host.env, ...env },
      {
        timeoutMs,
        signal,
        captureStderr: quiet,
        onOutput: (text) => lines.push(text),
      },
    );
  const phases: string[] = [];
  await installRuntime({
    host,
    sources: outside.sources,
    bundle: outside.bundle,
    project,
    run,
    signal,
    region: 'global',
    phase: (name) => phases.push(name),
    downloads: { log: (line) => lines.push(line), transfer() {}, pypiHost() {} },
  });
  expect(phases).toEqual(['checking', 'downloading_uv', 'installing_deps', 'verifying']);
  expect(await runtimeProjectReady({ host, sources: outside.sources, bundle: outside.bundle, project })).toBe(true);
});
