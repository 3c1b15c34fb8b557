import * as files from 'node:fs/promises';
import { chmod, mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { discoverPythonRuntimes, type DiscoveryOptions } from '#main/runtime/interpreters/discovery.ts';
import { buildPythonRepairPlan } from '#main/runtime/interpreters/repair-plan.ts';
import { StagedTokens } from '#main/runtime/interpreters/staged-tokens.ts';
import { validatePythonRuntime } from '#main/runtime/interpreters/validate-python.ts';
import type { Caller } from '#shell/port.ts';
import { makeEnvironment, writePythonBackend } from '#tests/support/own-python.ts';

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'ondrelle-interpreters-'))));
afterEach(() => rm(folder, { recursive: true }));

async function place(...paths: string[]): Promise<void> {
  for (const path of paths) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), path.endsWith('pyvenv.cfg') ? 'home = /usr\nversion = 3.12.4\n' : '');
  }
}

describe('a search', () => {
  const search = async (options: DiscoveryOptions = {}) => {
    const found = await discoverPythonRuntimes({ platform: 'linux', env: {}, roots: [folder], ...options });
    const short = (path: string) => path.replace(`${folder}/`, '');
    return {
      ...found,
      candidates: found.candidates.map(({ pythonPath, ...rest }) => ({ ...rest, path: short(pythonPath) })),
      warnings: found.warnings.map(({ path, reason }) => `${reason} ${short(path)}`),
    };
  };

  test('finds each environment and each interpreter once, and says where it did not look', async () => {
    await place(
      'tools/python3.12',
      'Projects/film/.venv/bin/python',
      'Projects/film/.venv/bin/python3.12',
      'Projects/film/.venv/pyvenv.cfg',
      'miniconda3/envs/talk/bin/python3.11',
      'Projects/node_modules/odd/bin/python',
      'a/b/c/d/e/bin/python',
      'shims/python3',
      'tools/python2.7',
      'tools/python3.9',
    );
    await symlink('python3.12', join(folder, 'tools/python3'));
    await symlink('python2.7', join(folder, 'tools/python'));
    const found = await search({ env: { PATH: `${folder}/shims:${folder}/tools:tools:/nowhere` } });
    expect(found.candidates).toEqual([
      { path: 'tools/python3', source: 'path' },
      { path: 'Projects/film/.venv/bin/python', source: 'venv', version: '3.12.4' },
      { path: 'miniconda3/envs/talk/bin/python3.11', source: 'conda' },
      { path: 'shims/python3', source: 'path' },
    ]);
    expect(found).toMatchObject({ warnings: ['scan_limit a/b/c/d/e'], partial: true, scannedRoots: [folder] });
  });

  test('goes on past folders that are closed to it, and ends in time on a disk that never answers', async () => {
    await place('one/bin/python', 'two/bin/python');
    const readdir = ((path: string, ...more: []) =>
      path.endsWith('one')
        ? Promise.reject(Object.assign(new Error('closed'), { code: 'EACCES' }))
        : files.readdir(path, ...more)) as typeof files.readdir;
    const closed = await search({ files: { ...files, readdir } });
    expect(closed.candidates).toHaveLength(2);
    expect(closed.warnings).toEqual(['permission_denied one']);

    const stat = ((path: string) =>
      path.includes('two') ? new Promise(() => {}) : files.stat(path)) as typeof files.stat;
    const slow = await search({ files: { ...files, stat }, limits: { milliseconds: 200 } });
    expect(slow.candidates).toEqual([{ path: 'one/bin/python', source: 'venv' }]);
    expect(slow.warnings).toEqual(['scan_limit two/bin/python']);
  });
});

describe('an interpreter', () => {
  const validate = (path: string) =>
    validatePythonRuntime(path, { env: process.env, platform: process.platform, bundle: join(folder, 'bundle') });
  const program = async (text: string) => {
    await writeFile(join(folder, 'python'), `#!/bin/sh\n${text}\n`);
    await chmod(join(folder, 'python'), 0o755);
    return join(folder, 'python');
  };
  beforeEach(() => writePythonBackend(join(folder, 'bundle'), ['faster-whisper>=1.1', 'torch==2.10.0']));

  test.each([
    ['interpreter_not_found', () => 'python3'],
    ['interpreter_not_found', () => join(folder, 'nowhere')],
    ['interpreter_not_file', () => folder],
    ['python_version_unsupported', () => program('echo ONDRELLE_PYTHON=3.10.2; exit 1')],
    ['version_unavailable', () => program('exit 0')],
    // It complains with the whole question in its words.
    ['Runtime setup exited with code 2', () => program('echo "unknown option: $2" >&2; exit 2')],
  ])('is refused: %s', async (detail, path) => {
    expect(await validate(await path())).toMatchObject({ ok: false, detail });
  });

  test('is taken when all that the backend loads is there; else it is told at once what is missing', async () => {
    const own = ['fastapi', 'uvicorn', 'sentencepiece', 'torchaudio', 'torchvision'];
    const python = await makeEnvironment(join(folder, 'environment'), own);
    expect(await validate(python)).toMatchObject({
      ok: false,
      detail: 'missing_or_failed:faster_whisper',
      missingModules: ['faster_whisper', 'torch'],
      repairPlan: { interpreter: python, packages: ['faster-whisper>=1.1', 'torch==2.10.0'] },
    });

    await makeEnvironment(join(folder, 'environment'), ['faster_whisper', 'torch']);
    expect(await validate(python)).toEqual({ ok: true, pythonPath: python, version: expect.stringMatching(/^3\.\d+/) });

    // Only the start of the backend would have shown this.
    await rm(join(folder, 'bundle/backend/api/speech/voices.py'));
    expect(await validate(python)).toMatchObject({
      detail: 'missing_or_failed:api.speech.voices',
      unsupportedModules: ['api.speech.voices'],
    });
  }, 60_000);
});

test('a repair installs only what the backend’s own project names, as it names it', async () => {
  await writePythonBackend(folder, [
    'Pillow',
    "faster_whisper >= 1.1 ; sys_platform != 'x'",
    'speech @ https://127.0.0.1/speech.whl',
    'uvicorn[standard]',
  ]);
  const plan = async (...modules: string[]) =>
    (await buildPythonRepairPlan('/own/bin/python', modules, folder))?.packages;
  expect(await plan('faster_whisper.audio', 'PIL', 'speech', 'PIL.Image')).toEqual([
    'Pillow',
    "faster_whisper >= 1.1 ; sys_platform != 'x'",
    'speech @ https://127.0.0.1/speech.whl',
  ]);
  expect(await plan('PIL', 'unheard_of')).toBeUndefined();
  expect(await plan()).toBeUndefined();
});

test('a token is good for the frame that got it, for ten minutes, and until 32 newer ones are there', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const caller = (frame: string) => ({ page: { id: 1 }, frame: { id: frame } }) as Caller;
  const tokens = new StagedTokens<number>();
  const [first, second] = [1, 2].map((entry) => tokens.stage(caller('main'), entry)) as [string, string];
  expect(tokens.read(caller('inner'), first)).toBeUndefined();
  expect(tokens.read(caller('main'), first)).toBe(1);
  for (let entry = 3; entry <= 33; entry++) tokens.stage(caller('main'), entry);
  expect(tokens.read(caller('main'), first)).toBeUndefined();
  expect(tokens.take(caller('main'), second)).toBe(2);
  expect(tokens.take(caller('main'), second)).toBeUndefined();
  const last = tokens.stage(caller('main'), 34);
  vi.advanceTimersByTime(600_001);
  expect(tokens.read(caller('main'), last)).toBeUndefined();
  vi.useRealTimers();
});
