/*
 * Moves real folders below a temporary root and compares what is on disk before and after. The
 * setup builds an old data folder, a settings file and a neighbour of the target; move() then runs
 * the relocation with a backend made of stubs, and hooks on its progress cause the trouble at a
 * chosen stage. Interrupted moves are picked up by settleInterruptedMove, whose result is handed
 * to removeSource when the new folder is kept. The variables for the paths are set again before
 * each test.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, renameSync, rmdirSync, writeFileSync } from 'node:fs';
import {
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  readlink,
  rm,
  stat,
  symlink,
  truncate,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { inspectDataRelocation } from '#main/data/move/inspect.ts';
import { settleInterruptedMove } from '#main/data/move/interrupted-move.ts';
import { leaveDataDirectory } from '#main/data/move/leave-folder.ts';
import { LeftoverCopies } from '#main/data/move/leftover-copies.ts';
import { MoveNote } from '#main/data/move/move-note.ts';
import { relocateDataDirectory, type RelocationRuntime } from '#main/data/move/relocate.ts';
import { removeSource } from '#main/data/move/remove-source.ts';
import { backendDataDir } from '#main/backend/data-directory.ts';
import { LeftLibraries } from '#main/backend/left-libraries.ts';
import { KnownDataFolder } from '#main/backend/known-data-folder.ts';
import { readSetting } from '#shared/utils/shared-settings.ts';

const MEGABYTE = 1 << 20;
/**
 * The data folder line has to be replaced while the comment, the blank line and the other setting
 * survive. The text also ends without a line break, so a line added carelessly would run into the
 * last one.
 */
const OLD_SETTINGS = '# mine\n\nKESTRANE_DATA_DIR="/elsewhere" # by hand\nKESTRANE_TORCH_VARIANT=\'cpu\'';

let root: string;
let source: string;
let target: string;
let settings: string;
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'ondrelle-move-'));
  source = join(root, 'old');
  target = join(root, 'disk/new');
  settings = join(root, 'home/env');
  const files = { 'kestrane.db': 'takes', 'voices/ann.wav': 'voice', 'outputs/longform_cache/a': 'x', '.hidden': '' };
  // Names starting with ../ land beside the old folder. The one under disk creates the target's
  // parent, but not the target itself.
  for (const [name, text] of Object.entries({ ...files, '../home/env': OLD_SETTINGS, '../disk/other': 'not ours' })) {
    await mkdir(dirname(join(source, name)), { recursive: true });
    await writeFile(join(source, name), text);
  }
  // 3 MB, or 3145728 bytes, so that a file size limit of 2000000 strikes in the middle of this
  // file.
  await writeFile(join(source, 'outputs/long.wav'), Buffer.alloc(3 * MEGABYTE, 'sound'));
  // The unusual mode and, below, a modification time of one second (1000 ms) show whether such
  // details are carried over.
  await mkdir(join(source, 'empty'), { mode: 0o750 });
  await symlink('voices/ann.wav', join(source, 'link'));
  await utimes(join(source, 'kestrane.db'), 1, 1);
});
afterEach(async () => {
  await rm(root, { recursive: true });
  // Lies beside the root, so the record kept there does not show up when the root is compared.
  // Tests that never write it leave nothing to remove, hence the force.
  await rm(`${root}-host`, { recursive: true, force: true });
});

/** Everything below a folder, with what is in it. */
async function contents(folder: string): Promise<Record<string, string>> {
  const found: Record<string, string> = {};
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name);
    const name = path.slice(folder.length + 1);
    // Latin-1 gives one character per byte, so binary files compare exactly and the length is the
    // size in bytes.
    const text = entry.isFile() ? await readFile(path, 'latin1') : '';
    // Long files are reduced to their size and last 20 characters, which keeps a failed comparison
    // readable; a change in the middle of one would go unnoticed.
    if (entry.isFile()) found[name] = text.length > 200 ? `${text.length} ${text.slice(-20)}` : text;
    else found[name] = entry.isSymbolicLink() ? await readlink(path) : 'folder';
  }
  return found;
}

/**
 * Built anew at each use, as after a restart: what a later call knows of the move has to come from
 * the file.
 */
const note = () => new MoveNote(join(root, 'home/move.json'));
const leftovers = () => new LeftoverCopies(join(root, 'home/left.json'), () => source);

const knownFolder = () => new KnownDataFolder(`${root}-host`);

/**
 * The hooks under "at" go by stage name, with "copied" as an extra one for a share of 1. Nothing
 * awaits them, so they do their work synchronously.
 */
type Change = Partial<Omit<RelocationRuntime, 'progress'>> & { at?: Partial<Record<string, () => unknown>> };

function move({ at = {}, ...runtime }: Change = {}) {
  const stages: string[] = [];
  const started = relocateDataDirectory(source, target, {
    stop: async () => {},
    start: async () => {},
    verify: async () => true,
    progress: (stage, share) => {
      // Stands before the check for repeats, because a share of 1 may arrive with a stage that is
      // already listed.
      if (share === 1) at['copied']?.();
      // A stage can be reported many times as its share grows; its hook and its entry in the list
      // are due once.
      if (stages.at(-1) === stage) return;
      stages.push(stage);
      at[stage]?.();
    },
    environmentPath: settings,
    knownFolder: knownFolder(),
    note: note(),
    leftovers: leftovers(),
    quit: new AbortController().signal,
    ...runtime,
  });
  // The list hangs on the promise itself, so a test can await the result and then read the stages
  // passed through.
  return Object.assign(started, { stages });
}

test.each([['a new folder'], ['an empty folder']])('moves everything into %s', async (kind) => {
  if (kind === 'an empty folder') await mkdir(target);
  // One that is too large to be copied in one go.
  await truncate(join(source, 'outputs/long.wav'), 70 * MEGABYTE);
  // Taken after the file was enlarged, so the comparison covers the 70 MB version.
  const before = await contents(source);
  const moving = move();
  expect(await moving).toMatchObject({ path: target, file_count: 6, removed_source: true });
  expect(moving.stages).toEqual(['stopping', 'copying', 'switching', 'restarting', 'cleaning', 'done']);
  const roots = 'outputs/longform_cache/voices_roots.json';
  // One file is new: it notes where the voices used to be. Everything else must match the old
  // folder.
  expect(await contents(target)).toEqual({ ...before, [roots]: JSON.stringify([join(source, 'voices')]) });
  expect((await stat(join(target, 'empty'))).mode & 0o777).toBe(0o750);
  expect((await stat(join(target, 'kestrane.db'))).mtimeMs).toBe(1000);
  // Neither the old folder nor any working copy beside it may remain.
  expect((await readdir(root)).sort()).toEqual(['disk', 'home']);
  // Only the settings are left, so the note and the list of leftovers are gone after a success.
  expect(await readdir(join(root, 'home'))).toEqual(['env']);
  const host = { env: { KESTRANE_ENV_FILE: settings }, platform: 'linux' as const, home: root, cwd: '/' };
  // Resolves the folder from the settings file, which proves that the written line can be read
  // back.
  expect(backendDataDir(host)).toBe(target);
  expect(await readFile(settings, 'utf8')).toContain("# mine\n\nKESTRANE_TORCH_VARIANT='cpu'\n");
});

test('links lead to the same things from the new place', async () => {
  await mkdir(join(root, 'big/voices'), { recursive: true });
  await writeFile(join(root, 'big/voices/bea.wav'), 'big voice');
  // A detour to the root: a path through it reaches the old folder without starting with that
  // folder's path.
  await symlink(root, join(root, 'home/way'));
  // The first link is relative: ../big leads to big under the root from the old folder, but would
  // mean disk/big from the new one. The others lead into the old folder, by its full path, by the
  // detour and by leaving and re-entering it.
  const links: Record<string, [link: string, leadsTo: string]> = {
    beside: ['../big/voices/bea.wav', 'big voice'],
    'voices/whole': [join(source, 'kestrane.db'), 'takes'],
    'voices/by way of': [join(root, 'home/way/old/kestrane.db'), 'takes'],
    again: ['../old/voices/ann.wav', 'voice'],
  };
  for (const [name, [link]] of Object.entries(links)) await symlink(link, join(source, name));
  // A link to nothing must not stop the move.
  await symlink('nowhere', join(source, 'broken'));
  expect(await move()).toMatchObject({ removed_source: true });
  // The old folder is gone by now, so a link that still led there could not be read.
  for (const [name, [, text]] of Object.entries(links)) expect(await readFile(join(target, name), 'utf8')).toBe(text);
});

/** What the backend does at its start: it writes into old files, makes others anew, and some that were not there. */
const backendWrites = async () => {
  await writeFile(join(target, 'kestrane.db'), 'newer');
  await writeFile(join(target, 'kestrane.db-wal'), '');
  await rm(join(target, '.hidden'));
  await writeFile(join(target, '.hidden'), 'new');
  await writeFile(join(target, 'voices/new.wav'), '');
};
/**
 * Limits the size of files for this whole process. The colon after the number changes the soft
 * limit only, which can be raised again later; a row that lowers it therefore lifts it when the
 * rollback begins, or the rollback and later tests would fail as well.
 */
const limitFiles = (bytes: string) => execFileSync('prlimit', [`--fsize=${bytes}:`, '--pid', String(process.pid)]);

// The changes are functions because the table is built before any test has run, when the paths
// they use are not yet set.
test.each<[what: string, existing: boolean, change: () => Change, message: string]>([
  ['the backend does not stop', false, () => ({ stop: () => Promise.reject(new Error('stuck')) }), 'stuck'],
  [
    'the disk takes no more',
    true,
    () => ({ at: { copying: () => limitFiles('2000000'), rolling_back: () => limitFiles('unlimited') } }),
    'EFBIG',
  ],
  [
    'a file changes meanwhile',
    false,
    () => ({ at: { copied: () => writeFileSync(join(source, 'voices/ann.wav'), 'VOICE') } }),
    'verification_failed',
  ],
  [
    'the disk takes nothing more once the backend runs',
    true,
    () => ({ start: async () => void limitFiles('0'), at: { rolling_back: () => limitFiles('unlimited') } }),
    'EFBIG',
  ],
  ['the application quits', true, () => ({ quit: AbortSignal.abort(new Error('quit')) }), 'quit'],
  ['the settings cannot be written', true, () => ({ environmentPath: join(source, 'link/env') }), 'ENOTDIR'],
  [
    'the backend does not work in a new folder',
    false,
    () => ({ start: backendWrites, verify: async () => false }),
    'backend_verification_failed',
  ],
  [
    'the backend does not work in an empty folder',
    true,
    () => ({ start: backendWrites, verify: async () => false }),
    'backend_verification_failed',
  ],
])('everything is as it was when %s', async (_, existing, change, message) => {
  if (existing) await mkdir(target);
  // Covers the whole root, so the settings, the target's neighbour and an empty target that was
  // there before are compared too.
  const before = await contents(root);
  const given = change();
  let starts = 0;
  // Only the first start is in the new folder.
  const start = async () => {
    // The backend is started again in the old folder after a failure, and that start must not
    // repeat the writes or the limit meant for the new one.
    if (starts++ === 0) await given.start?.();
  };
  await expect(move({ ...given, start })).rejects.toThrow(message);
  const after = await contents(root);
  // The test made this change itself, so the rollback is right to keep it.
  if (message === 'verification_failed') before['old/voices/ann.wav'] = 'VOICE';
  expect(after).toEqual(before);
  // Even a move that fails early has to leave the backend started.
  expect(starts).toBeGreaterThan(0);
});

/** A drive that is disconnected leaves an empty folder in its place, and takes it again. */
function disk(place: string) {
  const elsewhere = `${place}.unplugged`;
  return {
    unplug() {
      renameSync(place, elsewhere);
      mkdirSync(place);
    },
    plugIn() {
      // Works on an empty folder only, so it throws if something was written there while the drive
      // was away.
      rmdirSync(place);
      renameSync(elsewhere, place);
    },
  };
}

test('a drive that is pulled out while it is copied to is cleaned when it is back', async () => {
  const drive = disk(dirname(target));
  const before = await contents(root);
  const moving = move({ at: { copied: () => drive.unplug() } });
  await expect(moving).rejects.toThrow('target_away');
  // The drive is away and nothing can be cleaned yet; the entry has to outlast this attempt for
  // the one below to succeed.
  await leftovers().clear();
  drive.plugIn();
  // The neighbour that was there from the start, and the copy left behind.
  expect(await readdir(dirname(target))).toHaveLength(2);
  await leftovers().clear();
  expect(await contents(root)).toEqual(before);
});

/** Ends as if the application had been killed once the backend was started in the new folder. */
const cutWhileRestarting = () =>
  new Promise<void>((resolve) => {
    void move({
      verify: () => {
        resolve();
        // Never settles, so the move stays where it is for good, with its note still on disk.
        return new Promise(() => {});
      },
    });
  });

test('a move that was cut short is undone while the new folder is untouched', async () => {
  const before = await contents(root);
  await cutWhileRestarting();
  // Undefined means that no move is left to finish: the old folder is in use again.
  expect(await settleInterruptedMove(note(), leftovers(), knownFolder())).toBeUndefined();
  await leftovers().clear();
  expect(await contents(root)).toEqual(before);
});

test.each([['the old drive was unplugged'], ['the settings could not be put back']])(
  'what was made in the new folder since stays when %s',
  async (why) => {
    const old = disk(source);
    if (why.startsWith('the old')) {
      await cutWhileRestarting();
      old.unplug();
      // The old folder cannot be gone back to, so the move is taken as completed. That decision
      // has to hold below, after the old drive has returned.
      expect(await settleInterruptedMove(note(), leftovers(), knownFolder())).toMatchObject({ phase: 'moved', target });
      old.plugIn();
    } else {
      // Puts a folder where the settings file belongs, so the rollback cannot write it. The file
      // set aside still names the new folder.
      const block = () => {
        renameSync(settings, `${settings}.kept`);
        mkdirSync(settings);
      };
      await expect(move({ verify: async () => false, at: { rolling_back: block } })).rejects.toThrow(
        'rollback_incomplete',
      );
      rmdirSync(settings);
      renameSync(`${settings}.kept`, settings);
    }
    await writeFile(join(target, 'outputs/new.wav'), 'new');
    const moved = await settleInterruptedMove(note(), leftovers(), knownFolder());
    await leftovers().clear();
    expect(await removeSource(moved!, note())).toBe('removed');
    expect(await readFile(join(target, 'outputs/new.wav'), 'utf8')).toBe('new');
    expect(await readFile(join(target, 'kestrane.db'), 'utf8')).toBe('takes');
    expect(existsSync(source)).toBe(false);
    expect(await readFile(settings, 'utf8')).toContain(target);
  },
);

test('the old folder stays while the new one is out of reach', async () => {
  const drive = disk(dirname(target));
  // Losing the drive this late does not fail the move; only the removal is left out.
  expect(await move({ at: { cleaning: () => drive.unplug() } })).toMatchObject({ removed_source: false });
  expect(await readFile(join(source, 'kestrane.db'), 'utf8')).toBe('takes');
  const moved = await settleInterruptedMove(note(), leftovers(), knownFolder());
  expect(await knownFolder().isAway(target)).toBe(true);
  drive.plugIn();
  expect(await knownFolder().isAway(target)).toBe(false);
  // A record cut off in the middle of writing must not make a folder that is present count as
  // away.
  await writeFile(`${root}-host/data-folder.json`, '{"path": "');
  expect(await knownFolder().isAway(target)).toBe(false);
  drive.unplug();
  // Asking once must not change the answer for the next start.
  for (const _ of ['the first start', 'the next']) expect(await knownFolder().isAway(target)).toBe(true);
  drive.plugIn();
  expect(await removeSource(moved!, note())).toBe('removed');
  expect(await readFile(join(target, 'kestrane.db'), 'utf8')).toBe('takes');
});

test('without the drive that it was moved to, the data of before the move is there again', async () => {
  const kept = async () => readSetting(await readFile(settings, 'utf8'), 'KESTRANE_DATA_DIR');
  await cutWhileRestarting();
  disk(dirname(target)).unplug();
  // The new folder is out of reach and the old one is intact, so the move is undone.
  expect(await settleInterruptedMove(note(), leftovers(), knownFolder())).toBeUndefined();
  const leftLibraries = new LeftLibraries(`${root}-host`);
  const folders = { dataDirectory: source, settingsFile: settings, knownFolder: knownFolder(), leftLibraries };
  await leaveDataDirectory(target, folders, note());
  expect(await kept()).toBe(source);
  // The usual folder keeps its place, for when it is back.
  await leaveDataDirectory(source, folders, note());
  // The usual folder was itself left this time, so a numbered neighbour is chosen.
  expect(await kept()).toBe(`${source}-2`);
  // The folder left last comes first.
  expect(leftLibraries.all.map(({ path }) => path)).toEqual([source, target]);
});

test('files of others in the chosen folder are neither replaced nor removed', async () => {
  await mkdir(target);
  const foreign = join(target, 'kestrane.db');
  // The file appears after the target was found empty and bears a name that is about to be copied.
  await expect(move({ at: { copying: () => writeFileSync(foreign, 'not ours') } })).rejects.toThrow(
    'rollback_incomplete',
  );
  expect(await contents(target)).toEqual({ 'kestrane.db': 'not ours' });
  expect(await readFile(join(source, 'kestrane.db'), 'utf8')).toBe('takes');

  await rm(foreign);
  // The name begins like the voices folder but is not inside it, so comparing the start of names
  // would take it for the application's own.
  const backup = join(target, 'voices backup.zip');
  const start = () => writeFile(backup, 'not ours');
  await expect(move({ start, verify: async () => false })).rejects.toThrow('rollback_incomplete');
  expect(await contents(target)).toEqual({ 'voices backup.zip': 'not ours' });
});

test('an old folder that something was written to since stays', async () => {
  const late = () => writeFile(join(source, 'voices/late.wav'), 'late');
  // The write comes after the copying, so the new folder lacks it and removing the old one would
  // lose it.
  expect(await move({ start: late })).toMatchObject({ removed_source: false, source_changed: true });
  expect((await contents(source))['voices/late.wav']).toBe('late');
  expect(await readdir(root)).toContain('old');
});

test('an old folder whose place somebody has taken gets it back as soon as it is free', async () => {
  await cutWhileRestarting();
  // Something made since the switch rules out undoing the move, so settling it gives a result.
  await writeFile(join(target, 'new.wav'), 'new');
  const moved = (await settleInterruptedMove(note(), leftovers(), knownFolder()))!;
  // Recreates a removal that was interrupted after the old folder had been moved to the name in
  // the note.
  renameSync(source, moved.old);
  await writeFile(join(moved.old, 'late.wav'), 'late');
  await mkdir(source);
  await writeFile(join(source, 'other'), 'not ours');
  expect(await removeSource(moved, note())).toBe('changed');
  expect(await contents(source)).toEqual({ other: 'not ours' });

  await rm(source, { recursive: true });
  // The note outlasted the first attempt and is read from disk again. The answer is the same both
  // times; what differs is that the folder is back in its place and the note is gone.
  expect(await removeSource(note().read() as typeof moved, note())).toBe('changed');
  expect((await contents(source))['late.wav']).toBe('late');
  expect(note().read()).toBeUndefined();
});

test('what cannot work is refused before anything stops', async () => {
  await symlink(source, join(root, 'alias'));
  // The alias needs resolving before it shows as nested, and the root is refused because it
  // contains the old folder. The home folder is refused as the one passed as third argument.
  const refusals = {
    [join(source, 'inside')]: 'nested_path',
    [join(root, 'alias/inside')]: 'nested_path',
    [root]: 'nested_path',
    [join(root, 'disk')]: 'target_not_empty',
    [join(root, 'line\nbreak')]: 'unsafe_path',
    [join(root, 'home')]: 'unsafe_path',
    relative: 'unsafe_path',
  };
  for (const [path, message] of Object.entries(refusals)) {
    await expect(inspectDataRelocation(source, path, join(root, 'home')), path).rejects.toThrow(message);
  }
  // A named pipe has no contents to copy, and reading one would wait for a writer.
  execFileSync('mkfifo', [join(source, 'pipe')]);
  await expect(inspectDataRelocation(source, target, root)).rejects.toThrow('unsupported_entry');
});
