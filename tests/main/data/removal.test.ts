/*
 * Tests the reset and the uninstall on real files in a temporary home folder, made new for each
 * test. fill creates files, places and uninstallPlaces name the roots to work on, and files lists
 * what is left, so that most checks compare the whole tree and notice both a file that stayed and
 * one that went wrongly. Scans come before purges, because the sizes they announce are compared
 * with what is freed. The uninstall tests build a plan first, and then either hand it to cleanUp
 * or delete its targets themselves.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { purgeResetScopes, scanResetScopes } from '#main/data/reset.ts';
import { createUninstallPlan, scanUninstallTargets } from '#main/data/uninstall.ts';
import { cleanUp } from '#main/desktop-bridge/cleanup.ts';
import type { DiskResetScope } from '#shared/wire/maintenance.ts';

let home: string;
beforeEach(async () => void (home = await mkdtemp(join(tmpdir(), 'ondrelle-home-'))));
afterEach(() => rm(home, { recursive: true }));

async function fill(...files: string[]) {
  for (const file of files) {
    await mkdir(dirname(join(home, file)), { recursive: true });
    // The sizes expected further down rest on this text being exactly ten bytes long: four files
    // count as 40.
    await writeFile(join(home, file), 'ten bytes.');
  }
}

/** Every file below the home folder. */
async function files(): Promise<string[]> {
  // Links aren't followed, and a link isn't a directory here, so one that was left behind would
  // show up in the list like a file.
  const entries = await readdir(home, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => !entry.isDirectory())
    .map((entry) => join(entry.parentPath, entry.name).slice(home.length + 1))
    .sort();
}

/**
 * Without other wishes the models lie inside the data folder, and no folder for logs is known.
 */
const places = (data: string, more: { models?: string; logs?: string } = {}) => ({
  data: join(home, data),
  models: join(home, more.models ?? `${data}/models`),
  logs: more.logs === undefined ? null : join(home, more.logs),
  temp: join(home, 'tmp'),
});

/**
 * What a reset of each scope has to remove. The Record type makes a newly added scope an error
 * here until its files are listed.
 */
const OF_SCOPE: Record<DiskResetScope, string[]> = {
  settings: ['disk/prefs.json', 'disk/prefs.json.unreadable-1798864194186', 'disk/cloud-sync.json'],
  content: ['disk/kestrane.db', 'disk/kestrane.db-wal', 'disk/outputs/take.wav', 'disk/voices/ann.wav'],
  engines: ['disk/engines/a/run'],
  tools: ['disk/media_tools/ffmpeg'],
  models: ['disk/models/hub/a'],
  caches: ['disk/gallery_sources.json', 'tmp/kestrane-1/part'],
  logs: ['disk/crash_log.txt', 'disk/kestrane.log', 'disk/kestrane.log.1'],
};
/**
 * Neighbours that must survive every reset. Some are close to a hit: disk2 begins like disk, and
 * tmp/other lies beside the tmp/kestrane-1 that goes with the caches.
 */
const OTHERS = ['disk/secrets.json', 'disk/my thesis.odt', 'disk/photos/a.jpg', 'tmp/other', 'disk2/prefs.json'];

// Each scope runs alone, and the last row asks for all of them together.
test.each([...Object.keys(OF_SCOPE).map((scope) => [scope]), Object.keys(OF_SCOPE)] as DiskResetScope[][])(
  'a reset removes what it names and nothing else: %s',
  async (...scopes) => {
    await fill(...OTHERS, ...Object.values(OF_SCOPE).flat());
    // The crash log lies in the data folder itself.
    const roots = places('disk', { logs: 'disk' });
    const all = await files();
    const gone = scopes.flatMap((scope) => OF_SCOPE[scope]);
    const scan = await scanResetScopes(roots, home);
    const size = scan
      .filter(({ key }) => scopes.includes(key as DiskResetScope))
      .reduce((sum, s) => sum + s.size_bytes, 0);
    // For "settings" that is 3 files of ten bytes, thus 30, and the purge below has to report the
    // same number as freed.
    expect(size).toBe(10 * gone.length);
    expect(await purgeResetScopes(roots, scopes, home)).toMatchObject({ failed: [], refused: [], freed_bytes: size });
    expect(await files()).toEqual(all.filter((file) => !gone.includes(file)));
  },
);

test('a reset of the settings doesn’t lose sight of models that lie elsewhere', async () => {
  await fill('disk/kestrane.db');
  // Written by hand, because the filler text isn't JSON. With readable settings the purge keeps
  // the file and only its models_dir, while the unreadable prefs.json in the test above is removed
  // whole.
  await writeFile(join(home, 'disk/prefs.json'), '{"models_dir":"/big/models","tts_engine":"a"}');
  await purgeResetScopes(places('disk'), ['settings'], home);
  expect(await readFile(join(home, 'disk/prefs.json'), 'utf8')).toBe('{"models_dir":"/big/models"}');
});

test('a reset leaves what is not proved to be the application’s own, or has a second purpose', async () => {
  await fill('disk/kestrane.db', 'disk/prefs.json', 'disk/outputs/cache/hub/a', 'photos/1.jpg', 'nobody/a');
  await symlink(join(home, 'photos'), join(home, 'disk/voices'));
  const cacheInside = places('disk', { models: 'disk/outputs/cache' });
  // voices is a link to photos outside the data, and outputs holds the models folder in use.
  // Removing either would take more than the content, so both are refused and reported.
  expect((await purgeResetScopes(cacheInside, ['content'], home)).refused).toEqual([
    join(home, 'disk/voices'),
    join(home, 'disk/outputs'),
  ]);
  // A link makes the models folder the data folder.
  await symlink(join(home, 'disk'), join(home, 'alias'));
  // Seen by its path alone, alias is a separate folder. Emptying it would empty the data folder,
  // so prefs.json is among the files that have to be left.
  await purgeResetScopes(places('disk', { models: 'alias' }), ['models'], home);
  // This folder holds nothing but the file a, and it is refused as a whole.
  expect((await purgeResetScopes(places('disk', { models: 'nobody' }), ['models'], home)).refused).toHaveLength(1);
  const left = ['disk/outputs/cache/hub/a', 'disk/prefs.json', 'nobody/a', 'photos/1.jpg'];
  expect(await files()).toEqual(expect.arrayContaining(left));
});

test.each(['projects', '.cache/huggingface'])('of a folder that others use too only models go: %s', async (folder) => {
  // Names alone don't decide: site/app/files.json stays because its filler text is no list of
  // files, and maker/letter stays although maker/voice beside it goes.
  const theirs = ['hub/readme', 'hub/datasets--a/x', 'datasets/x', 'token', 'maker/letter', 'site/app/files.json'];
  const models = ['.provided', 'models--a/x', 'hub/models--b/x', 'maker/voice/weights', 'maker/voice/files.json'];
  await fill('disk/kestrane.db', ...[...theirs, ...models].map((file) => join(folder, file)));
  const list = { files: [{ path: 'weights', size: 10, sha256: 'a1' }] };
  // Replaces the filler with a real list. It names weights with size 10, which is what fill has
  // written there, and so maker/voice is known as a model.
  await writeFile(join(home, folder, 'maker/voice/files.json'), JSON.stringify(list));
  const report = await purgeResetScopes(places('disk', { models: folder }), ['models'], home);
  expect(report).toMatchObject({ failed: [], refused: [] });
  expect(await files()).toEqual(['disk/kestrane.db', ...theirs.map((file) => join(folder, file))].sort());
});

test('models that stayed in the usual folder go with those in use, and with the data', async () => {
  await fill('disk/kestrane.db', 'disk/models/a/x', 'projects/models--b/x', 'projects/mine');
  const roots = places('disk', { models: 'projects' });
  const plan = await createUninstallPlan(
    { ...uninstallPlaces('disk', 'projects'), runtimeEnvironment: [] },
    false,
    home,
  );
  // The models in use lie in projects, yet the folder inside the data has to be in the plan as
  // well.
  expect(plan.targets.map(({ path }) => path)).toContain(join(home, 'disk/models'));
  // Two files of ten bytes make 20, and the folder in use comes before the usual one.
  const models = (await scanResetScopes(roots, home)).find(({ key }) => key === 'models');
  expect(models).toMatchObject({
    size_bytes: 20,
    paths: [join(home, 'projects/models--b'), join(home, 'disk/models')],
  });
  expect(await purgeResetScopes(roots, ['models'], home)).toMatchObject({ failed: [], refused: [] });
  expect(await files()).toEqual(['disk/kestrane.db', 'projects/mine']);
});

test('a folder that a link has put elsewhere in the data can be made anew after a reset', async () => {
  await fill('disk/kestrane.db', 'disk/prefs.json', 'disk/big/outputs/take.wav');
  // The target is relative to the link, so disk/outputs leads to disk/big/outputs, still within
  // the data.
  await symlink('big/outputs', join(home, 'disk/outputs'));
  await purgeResetScopes(places('disk'), ['content'], home);
  // If the purge removed only the target, the link would lead nowhere and this mkdir would fail.
  // The link has to go too.
  await mkdir(join(home, 'disk/outputs'), { recursive: true });
  expect(await files()).toEqual(['disk/prefs.json']);
});

/**
 * Tests further up use this constant as well. That works because their callbacks run only after
 * the whole module has been evaluated.
 */
const uninstallPlaces = (data: string, models: string) => ({
  data: join(home, data),
  models: join(home, models),
  environment: join(home, '.config/Ondrelle'),
  runtimeEnvironment: [join(home, 'disk/Ondrelle/runtime')],
  logs: join(home, '.config/Ondrelle/logs'),
  userEnvironment: join(home, '.config/kestrane'),
});

test('an uninstall removes what was listed, once the application has ended', async () => {
  await fill('.kestrane/notes/any', '.config/Ondrelle/browser/x', '.config/Ondrelle/logs/a', '.config/kestrane/env');
  await fill(
    'disk/Ondrelle/runtime/bin',
    'disk/Ondrelle/mine',
    '.cache/huggingface/hub/models--m/x',
    '.config/other/x',
    'a.txt',
  );
  const roots = uninstallPlaces('.kestrane', '.cache/huggingface');
  const listed = await scanUninstallTargets(roots, home);
  // The first "env" has 20 bytes since the logs lie inside that folder and get no entry of their
  // own; the second is the runtime. The models are marked as shared.
  expect(listed.map(({ key, shared, size_bytes }) => [key, shared, size_bytes])).toEqual([
    ['data', false, 10],
    ['env', false, 20],
    ['env', false, 10],
    ['userenv', false, 10],
    ['models', true, 10],
  ]);
  const plan = await createUninstallPlan(roots, false, home);
  // The listing adds up to 60 bytes. The plan was made without the models, which leaves 50.
  expect(plan).toMatchObject({ refused: [], size_bytes: 50 });

  // This process plays the running application, whose end cleanUp has to wait for.
  const owner = spawn('sleep', ['60']);
  const file = join(home, 'plan.json');
  await writeFile(file, JSON.stringify({ paths: plan.targets, emptied: plan.emptied }));
  const cleaning = cleanUp(owner.pid!, file);
  // The plan file vanishes first. From then on cleanUp is at work, and all nine files must still
  // be there as long as the owner lives.
  await expect.poll(files).not.toContain('plan.json');
  expect(await files()).toHaveLength(9);
  owner.kill();
  await once(owner, 'exit');
  await cleaning;
  expect(await files()).toEqual([
    '.cache/huggingface/hub/models--m/x',
    '.config/other/x',
    'a.txt',
    'disk/Ondrelle/mine',
  ]);
  // With the models included, only the model's own folder becomes a target, not the cache around
  // it. The other places are gone by now and add nothing.
  expect((await createUninstallPlan(roots, true, home)).targets).toEqual([
    { path: join(roots.models, 'hub/models--m'), kind: 'models' },
  ]);
});

test.each(['documents', 'Ondrelle'])('a folder that the user has chosen keeps what is theirs: %s', async (chosen) => {
  const theirs = ['letter.txt', 'outputs/film.mp4', 'browser notes/a', 'runtime/mine', 'logs/a', 'speech/film.mp4'];
  const ours = ['browser/Default/x', 'backend.json', 'data-move-leftovers.json', 'runtime/project/x'];
  const data = ['speech/voices/ann.wav', 'speech/kestrane.db', 'speech/models/a', 'speech/understood.json.reserve'];
  await fill(...[...theirs, ...ours, ...data].map((file) => join(chosen, file)));
  const roots = {
    ...uninstallPlaces(`${chosen}/speech`, `${chosen}/speech/models`),
    environment: join(home, chosen),
    logs: join(home, chosen, 'logs'),
  };
  const listed = await scanUninstallTargets(roots, home);
  // "env" counts the four files in ours and the four of the data, which lies inside the chosen
  // folder: 80 bytes. The plan has 80 too and not 120, so nested data is counted once.
  expect(listed.filter(({ exists }) => exists).map(({ key, size_bytes }) => [key, size_bytes])).toEqual([
    ['data', 40],
    ['env', 80],
  ]);
  const plan = await createUninstallPlan(roots, false, home);
  expect(plan).toMatchObject({ refused: [], size_bytes: 80 });
  for (const { path } of plan.targets) await rm(path, { recursive: true });
  expect(await files()).toEqual(theirs.map((file) => join(chosen, file)).sort());
  // outputs holds only a film of the user. Named as the data folder, it is refused instead of
  // removed.
  const strange = join(home, chosen, 'outputs');
  expect((await createUninstallPlan({ ...roots, data: strange }, false, home)).refused).toEqual([strange]);
});
