/*
 * Checks how folder and file authorizations are opened, stored and given back, against a fake
 * `access` whose open bookmarks stand in `held`. Every test starts with an empty `held` and a new
 * temporary folder, so the JSON list at `file` exists only once a test or the code writes it. A
 * second `DirectoryBookmarks` on the same `file` plays the next start of the program.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DirectoryBookmarks, restoreScopedFiles } from '#main/user-files/scoped-access.ts';

let folder: string;
let file: string;
let held: string[];
/**
 * `begin` adds the bookmark to `held` and returns the release that takes it out again, so `held`
 * lists what is open now, in order of opening. The bookmark 'stale' stands for one that can no
 * longer be opened.
 */
const access = {
  bookmarkOf: (path: string) => (path === '/unknown' ? undefined : `bookmark of ${path}`),
  begin(bookmark: string) {
    if (bookmark === 'stale') throw new Error('stale');
    held.push(bookmark);
    return () => void held.splice(held.indexOf(bookmark), 1);
  },
};
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ondrelle-scoped-'));
  file = join(folder, 'security-scoped-directories.json');
  held = [];
});
afterEach(() => rmSync(folder, { recursive: true }));

const stored = () => JSON.parse(readFileSync(file, 'utf8')) as { id: string; bookmark: string }[];

test('chosen folders stay available until the quit, and after the next start', () => {
  const first = new DirectoryBookmarks(file, access);
  expect(first.restore()).toEqual([]);
  first.retain('/a', 'one');
  first.retain('/b', 'two');
  first.retain('/a', 'three');
  // Retaining '/a' again opens 'three' and releases 'one'. The stored record is replaced in its
  // old place, which is why the file reads three, two while `held` reads two, three.
  expect(held).toEqual(['two', 'three']);
  expect(stored().map((record) => record.bookmark)).toEqual(['three', 'two']);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  first.close();
  expect(held).toEqual([]);
  new DirectoryBookmarks(file, access).restore();
  expect(held).toEqual(['three', 'two']);
});

test('what cannot be restored is named and kept; a damaged list restores nothing', () => {
  const id = 'a'.repeat(64);
  writeFileSync(file, JSON.stringify([{ id, bookmark: 'stale' }]));
  const folders = new DirectoryBookmarks(file, access);
  // A record that fails to open is reported by its id but stays in the list, so the file holds two
  // records after '/b' is added.
  expect(folders.restore()).toEqual([id]);
  folders.retain('/b', 'two');
  expect(stored()).toHaveLength(2);
  writeFileSync(
    file,
    JSON.stringify([
      { id, bookmark: 'one' },
      { id, bookmark: 'two' },
    ]),
  );
  // Two records with the same id spoil the whole list: a single error code comes back instead of
  // ids.
  expect(new DirectoryBookmarks(file, access).restore()).toEqual(['authorization_store_invalid']);
});

test('a pick that cannot be stored changes nothing', () => {
  writeFileSync(file, '[]');
  // `file` is a regular file, so no path below it can be written. The bookmark 'one' must not stay
  // open after that failure.
  const folders = new DirectoryBookmarks(join(file, 'x.json'), access);
  expect(() => folders.retain('/a', 'one')).toThrow();
  expect(() => folders.retain('/a', undefined)).toThrow('did not include sandbox authorization');
  expect(held).toEqual([]);
});

test('access to a saved file is held only while it is written', async () => {
  const files = restoreScopedFiles(file, access);
  // The expectation runs inside the callback, the only moment at which the bookmark should be
  // open.
  await files.during('/a', () => Promise.resolve(expect(held).toEqual(['bookmark of /a'])));
  const write = vi.fn(() => Promise.reject(new Error('full')));
  await expect(files.during('/a', write)).rejects.toThrow('full');
  expect(held).toEqual([]);
  write.mockClear();
  await expect(files.during('/unknown', write)).rejects.toThrow('did not include sandbox authorization');
  expect(write).not.toHaveBeenCalled();
});
