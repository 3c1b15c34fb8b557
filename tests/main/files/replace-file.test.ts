/*
 * Tests how files are replaced on a real disk, so that readers find the old or the new content but
 * no half-written one. Content goes into a draft first, and drafts are noted so that a later start
 * can remove what a sudden end left behind. Steps that another program blocks on Windows are tried
 * again, with the waiting recorded instead of slept.
 */
import { mkdir, mkdtemp, readdir, readFile, rename, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { retryTransient, retryTransientSync } from '#node/files/rename-with-retry.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import { replaceNow, replaceWhole } from '#node/files/replace-whole.ts';
import { noteUnfinishedFile, partialOf, removeUnfinishedFiles } from '#node/files/unfinished-files.ts';

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'ondrelle-'))));
afterEach(() => rm(folder, { recursive: true }));

describe('replaceFile', () => {
  test('keeps the permissions of the old file and follows a link to it', async () => {
    const file = join(folder, 'take.wav');
    await writeFile(file, 'old', { mode: 0o640 });
    await symlink(file, join(folder, 'link'));
    // Written through the link but read from the file itself, which shows that the target was
    // replaced and not the link.
    await replaceFile(join(folder, 'link'), 'new');
    expect(await readFile(file, 'utf8')).toBe('new');
    expect((await stat(file)).mode & 0o777).toBe(0o640);
    // A mode given by the caller takes precedence over the one the old file had.
    await replaceFile(file, new Uint8Array([1, 2]), { mode: 0o600 });
    expect((await stat(file)).mode & 0o777).toBe(0o600);
  });

  test('leaves the old file and no remains when the content breaks off', async () => {
    const file = join(folder, 'video.mp4');
    await writeFile(file, 'old');
    async function* broken() {
      yield new Uint8Array(10);
      // Fails after ten bytes are already out, so there is a draft to clean up.
      throw new Error('connection lost');
    }
    await expect(replaceFile(file, broken())).rejects.toThrow('connection lost');
    expect(await readFile(file, 'utf8')).toBe('old');
    expect(await readdir(folder)).toEqual(['video.mp4']);
  });

  test('tells of the file that people know when it can’t be written', async () => {
    const file = join(folder, 'away', 'voices.json');
    // The folder is missing, so it is the draft that can't be written. The message still has to
    // name the file that was asked for.
    const failure = { message: expect.stringContaining(`'${file}'`) as string };
    await expect(replaceWhole(file, (draft) => writeFile(draft, ''))).rejects.toMatchObject(failure);
    expect(() => replaceNow(file, '', 0o600)).toThrow(`'${file}'`);
  });
});

test('what a sudden end has left goes at the next start, on a drive that is away as soon as that is back', async () => {
  const [notes, drive] = [join(folder, 'notes'), join(folder, 'drive')];
  // Has to come before the notes below: it tells the module which folder to keep them in, as
  // noting a file takes no folder.
  await removeUnfinishedFiles(notes);
  await mkdir(drive);
  for (const place of [folder, drive]) {
    const part = partialOf(join(place, 'film.mp4'));
    await writeFile(part, 'half');
    await noteUnfinishedFile(part);
  }
  // Renaming stands for unplugging the drive: the noted draft can't be found at its path. Its note
  // has to outlast the next cleaning, or the draft would stay for good once the drive is back.
  await rename(drive, `${drive}-pulled`);
  await removeUnfinishedFiles(notes);
  expect((await readdir(folder)).toSorted()).toEqual(['drive-pulled', 'notes']);
  await rename(`${drive}-pulled`, drive);
  await removeUnfinishedFiles(notes);
  // The note goes together with its draft, so both folders end up empty.
  expect([await readdir(drive), await readdir(notes)]).toEqual([[], []]);
});

describe('a file step that another program blocks', () => {
  // The action never succeeds, so the waits show the whole schedule up to giving up.
  const failing = (code: string, waits: number[]) => {
    const action = () => {
      throw Object.assign(new Error(code), { code });
    };
    return { action, sleep: (ms: number) => void waits.push(ms) };
  };

  // Of these cases only a busy file on Windows is tried again. The waits double from 25 ms up to
  // 400 ms. The blocking variant holds up the whole process, so it stops at 250 ms in total: 25,
  // 50 and 100, then the remaining 75.
  test.each([
    ['EBUSY', 'win32', [25, 50, 100, 200, 400, 400, 400], [25, 50, 100, 75]],
    ['ENOENT', 'win32', [], []],
    ['EBUSY', 'linux', [], []],
  ] as const)('%s on %s', async (code, platform, waits, blockingWaits) => {
    const seen: number[] = [];
    const { action, sleep } = failing(code, seen);
    await expect(retryTransient(async () => action(), { platform, sleep: async (ms) => sleep(ms) })).rejects.toThrow(
      code,
    );
    expect(seen).toEqual(waits);
    // Both variants record into the same array, so it is emptied in place between them.
    seen.length = 0;
    expect(() => retryTransientSync(action, { platform, sleep })).toThrow(code);
    expect(seen).toEqual(blockingWaits);
  });
});
