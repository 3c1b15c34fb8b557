import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { backendDataDir } from '#main/backend/data-directory.ts';
import { assertOwnProject, removeProject } from '#main/runtime/setup/clean-project.ts';
import { RuntimeLocationStore, selectedRuntimeRoot } from '#main/runtime/setup/runtime-location.ts';

let folder: string;
let location: RuntimeLocationStore;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'runtime-location-'));
  location = new RuntimeLocationStore(join(folder, 'user'), 'linux');
});
afterEach(() => rmSync(folder, { recursive: true }));

const put = (path: string) => {
  mkdirSync(dirname(join(folder, path)), { recursive: true });
  writeFileSync(join(folder, path), '');
};
const host = (env: NodeJS.ProcessEnv = {}) => ({
  env,
  platform: 'linux' as const,
  home: join(folder, 'home'),
  scopedRoot: () => location.scopedRoot,
});
const dataDir = () => backendDataDir({ ...host(), cwd: folder });
/** A folder that the user has picked, by its path here; null for the usual place. */
const choose = (parent: string | null) => {
  const root = parent === null ? location.defaultRoot : selectedRuntimeRoot(join(folder, parent));
  location.choose(root, dataDir());
  return root;
};

test('a folder of the application’s name is the root itself, any other gets one inside', () => {
  expect(selectedRuntimeRoot('/disk/ondrelle/')).toBe('/disk/ondrelle');
  expect(selectedRuntimeRoot('/disk')).toBe('/disk/Ondrelle');
});

test('at the first start, data goes where the runtime goes', () => {
  choose('disk');
  expect(dataDir()).toBe(join(folder, 'disk/Ondrelle/data'));
  choose('other');
  expect(dataDir()).toBe(join(folder, 'other/Ondrelle/data'));
  choose(null);
  expect(location.stored).toBeUndefined();
  expect(dataDir()).toBe(join(folder, 'home/.kestrane'));
});

test('whoever has voices keeps them, wherever the runtime goes afterwards', () => {
  put('home/.kestrane/kestrane.db');
  choose('disk');
  expect(location.root).toBe(join(folder, 'disk/Ondrelle'));
  expect(dataDir()).toBe(join(folder, 'home/.kestrane'));

  rmSync(join(folder, 'home'), { recursive: true });
  choose('disk');
  put('disk/Ondrelle/data/kestrane.db');
  for (const next of ['other', null, 'third', 'disk', 'disk']) {
    const root = choose(next);
    expect(location.root).toBe(root);
    expect(dataDir()).toBe(join(folder, 'disk/Ondrelle/data'));
  }
});

test('what was in a picked folder before is never taken for the application’s own', () => {
  put('disk/Ondrelle/Project/notes.txt');
  choose('disk');
  expect(location.stored).toMatchObject({ owned: false, existing: ['project'] });
  location.own();
  choose('disk');
  expect(location.stored).toMatchObject({ owned: true, existing: ['project'] });

  put('papers/Ondrelle/letter.txt');
  put('empty/Ondrelle/.DS_Store');
  choose('empty');
  expect(location.holdsUnownedFiles).toBe(false);
  choose('papers');
  expect(location.holdsUnownedFiles).toBe(true);
  location.fallBack();
  expect(location.root).toBe(location.defaultRoot);
});

test('a new runtime removes the old one, its downloads and the user’s data excepted', async () => {
  const project = join(location.defaultRoot, 'project');
  put('user/runtime/project/.venv/pyvenv.cfg');
  put('user/runtime/project/.uv-cache/wheel');
  expect(await removeProject(project, location, host({ KESTRANE_DATA_DIR: 'data' }))).toBe(false);
  expect(await removeProject(project, location, host({ KESTRANE_CACHE_DIR: 'models' }))).toBe(false);
  expect(existsSync(join(project, '.venv'))).toBe(true);
  expect(await removeProject(project, location, host())).toBe(true);
  expect(existsSync(project)).toBe(false);
  expect(existsSync(join(location.defaultRoot, '.uv-cache/wheel'))).toBe(true);

  choose('disk');
  expect(() => assertOwnProject(join(location.root, 'project'), location, 'linux')).toThrow('unowned environment');
  expect(() => assertOwnProject(join(folder, 'disk'), location, 'linux')).toThrow('invalid project path');
});
