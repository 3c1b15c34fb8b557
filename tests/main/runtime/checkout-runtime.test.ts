import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import { CheckoutRuntime } from '#main/runtime/checkout/checkout-runtime.ts';
import { classifyInstallFailure } from '#shared/utils/install-failure.ts';
import { makeEnvironment, writePythonBackend } from '#tests/support/own-python.ts';

const MODULES = ['fastapi', 'uvicorn', 'faster_whisper', 'sentencepiece', 'torch', 'torchaudio', 'torchvision'];
const machine = { env: process.env, platform: process.platform, home: homedir(), arch: process.arch };
const setStage = vi.fn();
const supervisor = {
  link: { port: 4567 },
  log: { note: vi.fn() },
  board: { setStage },
} as unknown as BackendSupervisor;

async function startCheckout() {
  const root = await mkdtemp(join(tmpdir(), 'ondrelle-checkout-'));
  onTestFinished(() => rm(root, { recursive: true }));
  await writePythonBackend(root);
  const runtime = new CheckoutRuntime(supervisor, root, machine);
  return { root, prepare: () => runtime.prepare() };
}

test('a checkout runs its own backend once that loads, and tries again only when something has changed', async () => {
  const { root, prepare } = await startCheckout();
  const missing = (await prepare()) as { error: string };
  expect(missing.error).toContain(`The Python environment in ${root} is missing (no .venv/bin/python).`);
  expect(classifyInstallFailure({ stage: 'failed', message: missing.error })).toBe('SOURCE_ENV_INCOMPLETE');

  const python = await makeEnvironment(join(root, '.venv'), MODULES);
  const whole = { argv: expect.arrayContaining([python, 'uvicorn', '4567']), cwd: root };
  expect(await prepare()).toEqual(whole);
  await rm(join(root, 'dedirarur'), { recursive: true });
  expect(await prepare()).toEqual(whole);
  await writeFile(join(root, 'uv.lock'), '');
  expect(await prepare()).toEqual({
    error: expect.stringMatching(/ is incomplete: ModuleNotFoundError: No module named 'dedirarur'\. Open a terminal /),
  });
});

test('a Mac on which the backend can’t run says so', async () => {
  const runtime = new CheckoutRuntime(supervisor, '/checkout', { ...machine, platform: 'darwin', arch: 'x64' });
  expect(await runtime.prepare()).toBeUndefined();
  expect(runtime.facts()).toEqual({ setupIssue: 'unsupported_platform' });
  expect(setStage).toHaveBeenCalledWith('setup_required', { message: undefined });
});
