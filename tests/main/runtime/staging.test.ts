/*
 * Tests how the app's sources are copied from a bundle into the project folder while user files
 * stay and another program may hold a folder open. The file system is real except for rename and
 * cp, which first ask the replaceable "locked" function and fail with EBUSY if it says so. Before
 * each test the project is staged once and given an old source file and a user's output, and then
 * the bundle gets a newer main.py. Each test thus begins with an update that is due.
 */
import { existsSync } from 'node:fs';
import * as files from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { promoteLegacyRuntimeCaches, stageRuntimeSources } from '#main/runtime/install/staging.ts';
import { DIRECTORY_RENAME } from '#node/files/rename-with-retry.ts';
import { writeBundle } from '#tests/support/first-start/bundle.ts';

/** Whether another program holds the path open. */
let locked = (_path: string) => false;
// Pauses between attempts end at once, so running through all the retries takes no real time.
vi.mock('node:timers/promises', () => ({ setTimeout: () => Promise.resolve() }));
// Vitest lifts this call above the imports, so the staging code gets the wrapped functions too.
// "locked" is read at each call, which lets a test change it midway.
vi.mock('node:fs/promises', async (original) => {
  const real = await original<typeof files>();
  const held =
    <Args extends unknown[], Result>(step: (...args: Args) => Promise<Result>, at: number) =>
    async (...args: Args): Promise<Result> => {
      if (locked(String(args[at]))) throw Object.assign(new Error('resource busy'), { code: 'EBUSY' });
      return await step(...args);
    };
  // The number is the position of the path to check: a rename is blocked by its source, a copy by
  // its target.
  return { ...real, rename: held(real.rename, 0), cp: held(real.cp, 1) };
});

const { mkdir, mkdtemp, readFile, readdir, rm, writeFile } = files;
let bundle: string;
let project: string;
beforeEach(async () => {
  locked = () => false;
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-staging-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  [bundle, project] = [join(folder, 'bundle'), join(folder, 'runtime/project')];
  writeBundle(bundle, [], { packages: '', torch: '' });
  // The staged backend must not contain this cache folder, as the expected listings with main.py
  // alone show.
  await mkdir(join(bundle, 'backend/__pycache__'));
  await stageRuntimeSources(bundle, project);
  await writeFile(join(project, 'backend/old.py'), 'from an older edition');
  await mkdir(join(project, 'outputs'));
  await writeFile(join(project, 'outputs/take.wav'), 'of the user');
  await writeFile(join(bundle, 'backend/main.py'), 'new');
});

const staged = async () => ({
  backend: await readdir(join(project, 'backend')),
  main: await readFile(join(project, 'backend/main.py'), 'utf8'),
});

test('new sources replace the old ones, and nothing else in the project', async () => {
  await stageRuntimeSources(bundle, project);
  expect(await staged()).toEqual({ backend: ['main.py'], main: 'new' });
  expect(await readFile(join(project, 'outputs/take.wav'), 'utf8')).toBe('of the user');
  // No temporary entry with a leading dot may be left over from the swap.
  expect((await readdir(project)).filter((name) => name.startsWith('.'))).toEqual([]);
});

test('a folder that Windows will not move is brought up to date where it is', async () => {
  const isBackend = (path: string) => path.endsWith('project/backend');
  locked = isBackend;
  // The same lock gives the bare error on Linux, but on Windows an error with its own code and a
  // message for the user.
  await expect(stageRuntimeSources(bundle, project, 'linux')).rejects.toMatchObject({ code: 'EBUSY' });
  await expect(stageRuntimeSources(bundle, project, 'win32')).rejects.toMatchObject({
    code: 'RUNTIME_FILES_LOCKED',
    message: expect.stringMatching(/would not let Ondrelle update .*backend because .*\(resource busy\)$/) as string,
  });
  // After the failed updates the old sources are still in place.
  expect(await readFile(join(project, 'backend/old.py'), 'utf8')).toBe('from an older edition');

  let moves = 0;
  // The lock lasts for as many calls as there are rename attempts. Every move therefore fails, and
  // the copy into the existing folder is the first to get through. Paths are compared before
  // counting, so that other files do not use up the count.
  locked = (path) => isBackend(path) && ++moves <= DIRECTORY_RENAME.attempts;
  await stageRuntimeSources(bundle, project, 'win32');
  // Updating in place must also remove old.py, not just overwrite main.py.
  expect(await staged()).toEqual({ backend: ['main.py'], main: 'new' });
});

test('the downloads of the first layout move out of the project', async () => {
  await mkdir(join(project, '.uv-cache/wheels'), { recursive: true });
  await promoteLegacyRuntimeCaches(project);
  expect(existsSync(join(project, '../.uv-cache/wheels'))).toBe(true);
  expect(existsSync(join(project, '.uv-cache'))).toBe(false);
});
