/*
 * Checks where the runtime and the user's data are put when folders are chosen, refused, unplugged
 * or given up, and what may be deleted afterwards. A `RuntimeLocationStore` holds the choice;
 * `dataDir` works out the data folder from it and from what lies on the disk, and the removal
 * functions ask it what belongs to the application. The order of calls matters: `choose` selects a
 * root, and `own` then claims it for the application. The files are small placeholders, since
 * paths, names and a few contents decide.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { backendDataDir } from '#main/backend/data-directory.ts';
import { removeAbandonedRuntimes } from '#main/runtime/setup/abandoned-runtimes.ts';
import { assertOwnProject, removeProject } from '#main/runtime/setup/clean-project.ts';
import { RuntimeLocationStore, selectedRuntimeRoot } from '#main/runtime/setup/runtime-location.ts';

let folder: string;
let location: RuntimeLocationStore;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'runtime-location-'));
  location = new RuntimeLocationStore(join(folder, 'user'), 'linux', join(folder, 'bundle'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const put = (path: string, text = '') => {
  mkdirSync(dirname(join(folder, path)), { recursive: true });
  writeFileSync(join(folder, path), text);
};
/**
 * `scopedRoot` is a function, so code that holds this host sees the current choice, not the one at
 * its creation.
 */
const host = (env: NodeJS.ProcessEnv = {}) => ({
  env,
  platform: 'linux' as const,
  home: join(folder, 'home'),
  scopedRoot: () => location.scopedRoot,
});
const dataDir = () => backendDataDir({ ...host(), cwd: folder });
/** A folder that the user has picked, by its path here; null for the usual place. */
const choose = (parent: string | null) => {
  // The picked folder has to exist, since a missing one is refused.
  if (parent !== null) mkdirSync(join(folder, parent), { recursive: true });
  const root = parent === null ? location.defaultRoot : selectedRuntimeRoot(join(folder, parent));
  // `dataDir()` is evaluated before the choice changes, so the store learns where the data was
  // until now.
  location.choose(root, dataDir());
  return root;
};

test('a folder of the application’s name is the root itself, any other gets one inside', () => {
  // The name is compared without regard to capitals, and the folder keeps its own spelling; a
  // slash at the end is dropped.
  expect(selectedRuntimeRoot('/disk/ondrelle/')).toBe('/disk/ondrelle');
  expect(selectedRuntimeRoot('/disk')).toBe('/disk/Ondrelle');
});

test('a folder in which nothing can be made is refused', () => {
  // The first parent exists but takes no new folders, the second doesn't exist; both give the same
  // error, and nothing is stored.
  for (const parent of ['/proc', join(folder, 'gone')]) {
    expect(() => location.choose(selectedRuntimeRoot(parent), dataDir())).toThrow('runtime_location_denied');
  }
  expect(location.stored).toBeUndefined();
});

test('at the first start, data goes where the runtime goes', () => {
  choose('disk');
  expect(dataDir()).toBe(join(folder, 'disk/Ondrelle/data'));
  // There is still no data at the old place, so the data folder follows each new choice, and back
  // to the home folder when the choice is taken back.
  choose('other');
  expect(dataDir()).toBe(join(folder, 'other/Ondrelle/data'));
  choose(null);
  expect(location.stored).toBeUndefined();
  expect(dataDir()).toBe(join(folder, 'home/.kestrane'));
});

test('whoever has voices keeps them, wherever the runtime goes afterwards', () => {
  // A database in the home folder is what ties the data to that place.
  put('home/.kestrane/kestrane.db');
  choose('disk');
  expect(location.root).toBe(join(folder, 'disk/Ondrelle'));
  expect(dataDir()).toBe(join(folder, 'home/.kestrane'));

  // Once that database is gone, the data may follow the runtime again. The one put on the disk
  // next ties it there, through the usual place and the same folder twice.
  rmSync(join(folder, 'home'), { recursive: true });
  choose('disk');
  put('disk/Ondrelle/data/kestrane.db');
  for (const next of ['other', null, 'third', 'disk', 'disk']) {
    const root = choose(next);
    expect(location.root).toBe(root);
    expect(dataDir()).toBe(join(folder, 'disk/Ondrelle/data'));
  }
});

test('a folder with somebody else’s files is refused, one that was the application’s before is taken up again', () => {
  const project = 'name = "speech-backend"';
  put('bundle/pyproject.toml', project);
  // The first value says whether the folder is refused. Common names such as `project`, `models`
  // or `data` prove nothing, and an empty `pyproject.toml` doesn't either. An installation mark,
  // or the database beside `models`, shows the application's earlier use, and then even a foreign
  // letter is tolerated.
  const folders: [taken: boolean, ...files: string[]][] = [
    [false],
    [false, '.DS_Store'],
    [true, 'letter.txt'],
    [true, 'project/README.md'],
    [true, 'project/README.md', '.uv-cache/wheel'],
    [true, 'project/README.md', 'data/kestrane.db'],
    [true, 'data/voices/mine.wav'],
    [true, 'project/pyproject.toml'],
    [true, 'models/car.stl'],
    [true, 'data/survey.csv', 'models/hub/model'],
    [false, 'project/.runtime-installing', 'letter.txt'],
    [false, 'data/kestrane.db', 'models/new/model', 'letter.txt'],
  ];
  for (const [index, [taken, ...files]] of folders.entries()) {
    mkdirSync(join(folder, `${index}`));
    for (const file of files) put(`${index}/Ondrelle/${file}`);
    if (taken) expect(() => choose(`${index}`), files.join()).toThrow('runtime_location_occupied');
    else expect(choose(`${index}`), files.join()).toBe(location.root);
  }

  // Here the project file has the same name entry as the one in the bundle, which is enough to
  // take the folder up. What was found is recorded as existing and not yet as owned.
  put('old/Ondrelle/project/pyproject.toml', project);
  choose('old');
  expect(location.stored).toMatchObject({ owned: false, existing: ['project'] });
  put('later/.keep');
  choose('later');
  // The letter arrives after the choice was accepted, so the folder has to be looked at again;
  // falling back leads to the usual place.
  put('later/Ondrelle/letter.txt');
  expect(location.holdsStrangersFiles).toBe(true);
  location.fallBack();
  expect(location.root).toBe(location.defaultRoot);
});

test('a library on a drive that is away stays where it is, until the usual place is chosen in full knowledge', () => {
  const root = choose('drive');
  location.own();
  put('drive/Ondrelle/data/voices/mine.wav');
  // Renaming takes the whole drive away and keeps its contents, like unplugging it.
  renameSync(join(folder, 'drive'), join(folder, 'unplugged'));
  expect([location.away, location.storageAway]).toEqual([root, root]);
  // An empty folder at the drive's old path is not the library, so choosing it again still reports
  // it as away.
  mkdirSync(join(folder, 'drive'));
  choose('drive');
  expect(location.away).toBe(root);

  for (const next of ['other', null]) {
    choose(next);
    expect(dataDir()).toBe(join(root, 'data'));
    expect(location.away).toBe(root);
  }
  // The step before had already led to the usual place while the library stayed away. Choosing
  // that place a second time gives the library up, and the data goes to the home folder.
  choose(null);
  expect(location.away).toBeUndefined();
  expect(dataDir()).toBe(join(folder, 'home/.kestrane'));
  // The library can be taken back by its root alone, without moving the runtime there.
  location.useStorage(root);
  expect(dataDir()).toBe(join(root, 'data'));
  expect(location.root).toBe(location.defaultRoot);
});

test('a runtime that went elsewhere is still the application’s own, with what was there before excepted', () => {
  // This was in the folder before it was chosen, so it is never counted as the application's, even
  // after `own`.
  put('a/Ondrelle/.python/mine');
  choose('a');
  location.own();
  put('a/Ondrelle/project/.runtime-ready');
  choose('b');
  location.own();
  const [a, b] = ['a', 'b'].map((name) => join(folder, name, 'Ondrelle'));
  expect(location.ownedRuntimeEntries).toEqual(
    expect.arrayContaining([join(a!, 'project'), join(b!, 'project'), join(b!, '.python')]),
  );
  expect(location.ownedRuntimeEntries).not.toContain(join(a!, '.python'));
  // Coming back doesn't start the record anew: `project` was made by the application and is not
  // listed among what was there before.
  choose('a');
  expect(location.stored).toMatchObject({ owned: true, existing: ['.python'] });
  choose(null);
  expect(location.ownedRuntimeEntries).toContain(join(a!, 'project'));

  // This root held no user data, so its disappearance doesn't make it a drive that is away.
  rmSync(b!, { recursive: true });
  choose('b');
  expect(location.away).toBeUndefined();
});

test('a new runtime removes the old one, its downloads and the user’s data excepted', async () => {
  const project = join(location.defaultRoot, 'project');
  put('user/runtime/project/.venv/pyvenv.cfg');
  put('user/runtime/project/.uv-cache/wheel');
  // A data or cache folder given by a relative path is enough to refuse the removal. The answer is
  // false and the environment stays as it was.
  expect(await removeProject(project, location, host({ KESTRANE_DATA_DIR: 'data' }))).toBe(false);
  expect(await removeProject(project, location, host({ KESTRANE_CACHE_DIR: 'models' }))).toBe(false);
  expect(existsSync(join(project, '.venv'))).toBe(true);
  expect(await removeProject(project, location, host())).toBe(true);
  expect(existsSync(project)).toBe(false);
  // The downloads lay inside the project and are found beside it afterwards, so a new installation
  // can use them again.
  expect(existsSync(join(location.defaultRoot, '.uv-cache/wheel'))).toBe(true);

  choose('disk');
  // Chosen but not yet claimed with `own`, the project must not be cleaned; below, a path that is
  // no project folder is refused for its form.
  expect(() => assertOwnProject(join(location.root, 'project'), location, 'linux')).toThrow('unowned environment');
  expect(() => assertOwnProject(join(folder, 'disk'), location, 'linux')).toThrow('invalid project path');
});

test('an installation that was given up for a larger disk frees the small one', async () => {
  const small = choose('small');
  location.own();
  put('small/Ondrelle/project/.runtime-installing');
  put('small/Ondrelle/.uv-cache/wheel');
  put('small/Ondrelle/data/voices/mine.wav');
  // A finished runtime at the usual place must survive, unlike the unfinished one in the small
  // folder.
  put('user/runtime/project/.runtime-ready');
  const large = choose('large');
  location.own();
  put('large/Ondrelle/project/.runtime-installing');
  // Of the small folder only the user's data remains, while the project passed here, itself
  // unfinished, is kept because it is the current one.
  await removeAbandonedRuntimes(join(large, 'project'), location, host());
  expect(readdirSync(small)).toEqual(['data']);
  expect(existsSync(join(large, 'project'))).toBe(true);
  expect(existsSync(join(location.defaultRoot, 'project'))).toBe(true);
});
