import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { BackendSupervisor, type SupervisorOptions } from '#main/backend/supervisor.ts';
import { collectHostSnapshot } from '#main/diagnostics/host-snapshot.ts';
import { bundledRuntimeEnv } from '#main/runtime/bundled-runtime.ts';
import { reportSources } from '#main/runtime/report-sources.ts';
import { ShippedRuntime } from '#main/runtime/shipped-runtime.ts';
import { freePort } from '#tests/support/free-port.ts';

test('a store’s edition runs what it came with, whatever the environment names', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const folder = mkdtempSync(join(tmpdir(), 'shipped-'));
  const runtime = join(folder, 'python-runtime');
  mkdirSync(runtime);
  writeFileSync(join(runtime, 'manifest.json'), '{"schemaVersion": 1, "python": "python3"}');
  const backend = join(import.meta.dirname, '../backend/small-backend.mjs');
  // With exec, Node takes the shell's place and its process id, so stopping the started process
  // stops the backend itself. Without the execute bits in the mode the script could not be
  // started.
  writeFileSync(join(runtime, 'python3'), `#!/bin/sh\nexec '${process.execPath}' '${backend}'\n`, { mode: 0o755 });

  const port = await freePort();
  // The command and the uv path given here are the two settings that the shipped edition has to
  // disregard.
  const options: SupervisorOptions = {
    env: {
      KESTRANE_PORT: String(port),
      KESTRANE_BACKEND_CMD: '["/somewhere/else"]',
      KESTRANE_BUNDLED_UV: '/usr/bin/uv',
    },
    platform: process.platform,
    home: folder,
    buildCommit: '',
    version: '1.2.3',
    userData: folder,
    appFolder: folder,
    places: { dataDir: join(folder, 'data'), envFile: join(folder, 'env') },
    shippedEnv: bundledRuntimeEnv(folder, folder),
    runtime: (owner) => new ShippedRuntime(owner, folder),
  };
  const supervisor = new BackendSupervisor(options);
  await supervisor.start();
  await vi.waitFor(() => expect(supervisor.status).toMatchObject({ stage: 'ready', managed: true }), 20_000);
  const env = (await (await fetch(`http://127.0.0.1:${port}/env`)).json()) as NodeJS.ProcessEnv;
  expect(env).toMatchObject({ ONDRELLE_BUNDLED_CODE_ONLY: '1', KESTRANE_DATA_DIR: join(folder, 'data') });
  expect(env).not.toHaveProperty('KESTRANE_BUNDLED_UV');
  await supervisor.shutdown();

  // This is a function because the host is examined twice, before and after the manifest is
  // broken.
  const snapshot = () => collectHostSnapshot({ ...reportSources(options, folder), gpu: () => Promise.resolve([]) });
  expect((await snapshot()).runtime).toMatchObject({ pythonPresent: true, uvPresent: false });
  // The python3 file is still there, but a manifest that cannot be parsed no longer leads to it,
  // so Python counts as absent.
  writeFileSync(join(runtime, 'manifest.json'), '{');
  expect((await snapshot()).runtime).toMatchObject({ pythonPresent: false });
  rmSync(folder, { recursive: true });
});
