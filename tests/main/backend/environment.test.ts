/*
 * Checks how the backend's data folder, environment, tools and log are worked out from files in a
 * temporary home. The tests share that home and run in order, so a settings file written by one is
 * still there for the next unless it is removed. Platform, variables and home are passed in as a
 * host object, which lets one machine check the rules of another.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { movedSpeechData } from '#main/backend/built-in-speech.ts';
import { backendDataDir } from '#main/backend/data-directory.ts';
import { childEnv } from '#main/backend/environment.ts';
import { readLogTail } from '#main/backend/log-tail.ts';
import { toolSearchDirs } from '#main/backend/tool-paths.ts';

let home: string;
const write = (path: string, text: string, mode = 0o644) => {
  const file = join(home, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
  // The mode given at creation is narrowed by the umask and ignored for a file that exists, so it
  // is set separately.
  chmodSync(file, mode);
  return file;
};
beforeAll(() => void (home = mkdtempSync(join(tmpdir(), 'environment-'))));
afterAll(() => rmSync(home, { recursive: true }));

// The rows also fix how a settings line is read: quotes and the escaped apostrophe are undone, a
// comment after an unquoted value is dropped, and so is a carriage return. A variable from the
// environment is trimmed, and a relative one is joined to the working directory, so data becomes
// /work/data.
test.each<[string, string | undefined, NodeJS.ProcessEnv, NodeJS.Platform, string]>([
  ['the usual place', undefined, {}, 'linux', '~/.kestrane'],
  ['the usual place on a Mac', undefined, {}, 'darwin', '~/Library/Application Support/Kestrane'],
  ['a folder that was moved', String.raw`KESTRANE_DATA_DIR='/big disk/it\'s'`, {}, 'linux', "/big disk/it's"],
  ['a line written by hand', 'A=1\nKESTRANE_DATA_DIR=/disk  # new', {}, 'linux', '/disk'],
  ['of several lines the first', 'KESTRANE_DATA_DIR=/disk\r\nKESTRANE_DATA_DIR=/other', {}, 'linux', '/disk'],
  ['an exported line never has counted', 'export KESTRANE_DATA_DIR=/disk', {}, 'linux', '~/.kestrane'],
  ['the variable wins', "KESTRANE_DATA_DIR='/disk'", { KESTRANE_DATA_DIR: ' /mine ' }, 'linux', '/mine'],
  ['a relative one belongs to the launch', undefined, { KESTRANE_DATA_DIR: 'data' }, 'linux', '/work/data'],
])('data folder: %s', async (_, setting, env, platform, expected) => {
  // Without a setting the file still exists and holds another key, so the default is reached by
  // reading past it.
  const settings = write('.config/kestrane/env', setting ?? 'KESTRANE_TORCH_VARIANT=cpu\n');
  const host = { env, platform, home, buildCommit: '' };
  const folder = expected.replace('~', home);
  expect(backendDataDir({ ...host, cwd: '/work' })).toBe(folder);
  // The application and the backend it starts must arrive at the same folder, or each would look
  // for the library in a different place.
  expect((await childEnv(3900, '/work', host))['KESTRANE_DATA_DIR']).toBe(folder);
  rmSync(settings);
});

test('the built-in service keeps away from a full backend’s data and settings', async () => {
  write('.config/kestrane/env', "KESTRANE_DATA_DIR='/of the full backend'");
  // Given places replace both the default folder and the usual settings file, so the line written
  // above must have no effect.
  const places = { dataDir: '/user/speech', envFile: join(home, 'speech.env') };
  const host = { env: {}, platform: 'linux' as const, home, buildCommit: '', places };
  expect(await childEnv(3900, '/', host)).toMatchObject({
    KESTRANE_DATA_DIR: '/user/speech',
    KESTRANE_ENV_FILE: places.envFile,
  });
  // The service's own settings file still outranks the folder given in places.
  write('speech.env', "KESTRANE_DATA_DIR='/moved'");
  expect(backendDataDir({ ...host, cwd: '/' })).toBe('/moved');

  const moved = join(home, 'moved-before');
  write('data-folder.json', JSON.stringify({ path: moved, identity: '' }));
  // The folder named by the note does not exist yet, and is returned all the same. Once a
  // kestrane.db lies in it, the unchanged note yields nothing.
  expect(movedSpeechData(home)).toBe(moved);
  write('moved-before/kestrane.db', '');
  expect(movedSpeechData(home)).toBeUndefined();
});

test('where a power cut has emptied the settings, the data is still found in the folder that it was moved to', () => {
  const data = (folder: string) => dirname(write(`${folder}/kestrane.db`, ''));
  const usual = join(home, 'usual');
  const disk = join(home, 'disk');
  // Null bytes are what remains of the settings: the file exists but says nothing, which is not
  // the same as a file without a data folder line.
  const settings = write('emptied.env', '\0\0\n');
  const places = { dataDir: usual, envFile: settings };
  // The folder is worked out anew at each call, so every file written below can change the answer.
  const folder = () => backendDataDir({ env: {}, platform: 'linux', home, cwd: '/', places, movedTo: () => disk });
  // With emptied settings the libraries decide. With none or with both present the moved folder
  // wins, and only a library in the usual place alone turns the choice to that place.
  expect(folder()).toBe(disk);
  data('usual');
  expect(folder()).toBe(usual);
  data('disk');
  expect(folder()).toBe(disk);
  write('emptied.env', 'KESTRANE_TORCH_VARIANT=cpu');
  // Readable settings that name no folder mean the usual place, even though the moved folder holds
  // a library too.
  expect(folder()).toBe(usual);
});

test('without a setting, the folder of the first start comes before the earlier application’s', () => {
  const config = write('earlier/config.json', JSON.stringify({ installMode: 'portable', portable_dir: '/stick' }));
  // This file does not exist until later in the test. Pointing to it also keeps out the settings
  // that an earlier test left in the shared home.
  const env = { KESTRANE_ENV_FILE: join(home, 'moved.env') };
  // The home has no config.json, so the search must go on to the second root.
  const host = { env, platform: 'linux' as const, home, cwd: '/', earlierRoots: [home, dirname(config)] };
  expect(backendDataDir(host)).toBe('/stick/data');
  expect(backendDataDir({ ...host, scopedRoot: () => '/disk/Ondrelle' })).toBe('/disk/Ondrelle/data');
  write('moved.env', "KESTRANE_DATA_DIR='/moved'");
  expect(backendDataDir({ ...host, scopedRoot: () => '/disk/Ondrelle' })).toBe('/moved');
});

test('the user’s own programs are found, newest version first', async () => {
  // Sorted as text, v9.0.0 would come before v20.11.1, so the parts must be compared as numbers.
  // The folder lts is no version and is left out.
  for (const version of ['v9.0.0', 'v20.11.1', 'v18.2.0', 'lts']) write(`.nvm/versions/node/${version}/bin/node`, '');
  const host = { env: { PATH: '/usr/bin:/usr/bin' }, platform: 'linux' as const, home, buildCommit: '' };
  const dirs = await toolSearchDirs(host);
  expect(dirs[0]).toBe('/usr/bin');
  expect(dirs.filter((dir) => dir.includes('.nvm')).map((dir) => dir.split('/').at(-2))).toEqual([
    'v20.11.1',
    'v18.2.0',
    'v9.0.0',
  ]);
  // The PATH leads nowhere, so that a uv on the machine's own PATH is not picked up.
  const bundled = async (env: NodeJS.ProcessEnv = {}) =>
    (await childEnv(3900, '/', { ...host, env: { PATH: '/nowhere', ...env } }))['KESTRANE_BUNDLED_UV'];
  write('.local/bin/uv', '', 0o755);
  // Two things are refused here: a blank variable counts as not set, and an empty uv file is not
  // taken although it is executable.
  expect(await bundled({ KESTRANE_BUNDLED_UV: ' ' })).toBeUndefined();
  const uv = write('.local/bin/uv', '#!/bin/sh', 0o755);
  expect(await bundled()).toBe(uv);
  // A path set by the user is passed on as it is, even though no such file was created.
  expect(await bundled({ KESTRANE_BUNDLED_UV: '/mine/uv' })).toBe('/mine/uv');
});

test('the tail of the backend’s log', async () => {
  // The log runs to more than 100,000 characters, with colour codes and Windows line ends that
  // must not reach the tail.
  const lines = Array.from(
    { length: 3000 },
    (_, index) => `\u001b[31m${index} of a start that is long enough\u001b[0m`,
  );
  const log = write('data/kestrane.log', lines.join('\r\n'));
  const { tail, stale } = await readLogTail(log, Date.now());
  // Numbering starts at 0, so the last 40 of 3000 lines begin with 2960.
  expect([tail.length, tail[0], stale]).toEqual([40, '2960 of a start that is long enough', false]);
  const written = new Date('2026-01-01T00:00:00Z');
  utimesSync(log, written, written);
  // A log last written 1.5 seconds before the given time still counts as current, while 3 seconds
  // make it stale and its lines are withheld. Setting the file time by hand keeps the clock out of
  // it.
  expect((await readLogTail(log, written.getTime() + 1500)).tail).toHaveLength(40);
  expect(await readLogTail(log, written.getTime() + 3000)).toMatchObject({ tail: [], stale: true });
});
