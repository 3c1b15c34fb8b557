/*
 * Checks how one saved state is split between local storage, which keeps the settings, and a
 * database, which keeps the document, and which copy counts after one of them has failed. Both are
 * fakes that live outside the persistence, so another call of start stands for the next load of
 * the page. What one page could not finish, the next has to put right when it first reads.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { PersistenceRole } from '#page/lib/storage/coalesced-json-storage.ts';
import type { LongformDurableRecord } from '#page/lib/storage/indexed-db-longform-store.ts';
import { createLongformPersistence, type LongformEnvelope } from '#page/reserve/store/longform-persistence.ts';

const KEY = 'app';
const broken = () => {
  throw new DOMException('', 'UnknownError');
};

/** Two stores that outlive the page; either can be made to fail. */
let local: Map<string, LongformEnvelope>;
/**
 * The two switches make reading and writing fail separately, each with a rejected promise as from
 * a real database.
 */
let database: { record: LongformDurableRecord | null; reads: boolean; writes: boolean };
let warnings: string[];

const start = (role?: () => PersistenceRole) =>
  createLongformPersistence({
    ...(role && { role }),
    local: {
      // Values are cloned on the way in and out, as real storage would do. Otherwise a later
      // change to an object in memory would alter what counts as stored.
      getItem: (name) => structuredClone(local.get(name) ?? null),
      setItem: (name, value) => void local.set(name, structuredClone(value as LongformEnvelope)),
      removeItem: (name) => void local.delete(name),
    },
    durable: {
      read: async () => (database.reads ? database.record : broken()),
      write: async (record) => (database.writes ? void (database.record = structuredClone(record)) : broken()),
      clear: async () => (database.writes ? void (database.record = null) : broken()),
    },
    currentVersion: 9,
    warn: (text) => void warnings.push(text),
  });

const envelope = (script: string, speed = 1): LongformEnvelope => ({ state: { script, speed }, version: 9 });

beforeEach(() => {
  vi.useFakeTimers();
  local = new Map();
  database = { record: null, reads: true, writes: true };
  warnings = [];
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => vi.useRealTimers();
});

test('the document goes to the database, the settings to local storage, and both come back', async () => {
  const first = start();
  first.storage.setItem(KEY, envelope('before anything was read'));
  expect(await first.storage.getItem(KEY)).toMatchObject({ state: { longformPersistenceError: false } });
  // Writes in quick succession are gathered: after 250 ms only the last of the three is looked
  // for, with the script in the database and the speed in local storage.
  for (const words of ['o', 'on', 'once']) first.storage.setItem(KEY, envelope(words));
  await vi.advanceTimersByTimeAsync(250);
  expect([local.get(KEY)?.state, database.record?.payload]).toEqual([{ speed: 1 }, { script: 'once' }]);

  const revision = database.record?.revision;
  first.storage.setItem(KEY, envelope('once', 2));
  // Only the speed has changed, so the database must not be written again; an unchanged revision
  // shows that.
  await first.flushPendingWrites();
  expect(database.record?.revision).toBe(revision);
  expect(await start().storage.getItem(KEY)).toMatchObject({ state: { script: 'once', speed: 2 }, version: 9 });
});

test('what the database could not take, or had no time for, is taken up from local storage', async () => {
  database.record = { schema: 1, revision: 4, payload: { script: 'old' } };
  const first = start();
  await first.storage.getItem(KEY);
  database.writes = false;
  // The database refuses this script, so local storage has to keep it beside the settings until a
  // later page can pass it on.
  first.storage.setItem(KEY, envelope('refused'));
  await first.flushPendingWrites();
  expect(warnings).toEqual(['[persistence] write failed for kestrane.longform (UnknownError)']);

  database.writes = true;
  const second = start();
  // Reading does the carrying over: the script in local storage wins over "old" in the database,
  // is written there and then leaves local storage, as the next line checks.
  expect((await second.storage.getItem(KEY)).state['script']).toBe('refused');
  expect([local.get(KEY)?.state, database.record.payload]).toEqual([{ speed: 1 }, { script: 'refused' }]);

  second.storage.setItem(KEY, envelope('last words'));
  // The promise is not awaited, just as a closing page would not wait for it. Local storage is
  // synchronous, so the words must be there as soon as the call returns.
  void second.flushPendingWritesForExit();
  // The page is gone before the database has answered.
  database.record = { schema: 1, revision: 5, payload: { script: 'refused' } };
  expect(local.get(KEY)?.state['script']).toBe('last words');
  expect((await start().storage.getItem(KEY)).state['script']).toBe('last words');
});

test('a database that cannot be read is never overwritten', async () => {
  database.record = { schema: 1, revision: 4, payload: { script: 'precious' } };
  database.reads = false;
  const page = start();
  expect((await page.storage.getItem(KEY)).state).toEqual({ longformPersistenceError: true });
  // After the failed read the page has no script to show. Saving that state would replace
  // "precious", so a failed read has to block database writes, even on exit and even though
  // writing would work here.
  page.storage.setItem(KEY, envelope(''));
  await page.flushPendingWritesForExit();
  database.reads = true;
  expect((await start().storage.getItem(KEY)).state['script']).toBe('precious');
});

test('what was removed stays removed, though the database fails at first', async () => {
  const page = start();
  await page.storage.getItem(KEY);
  page.storage.setItem(KEY, envelope('secret'));
  await page.flushPendingWrites();
  database.writes = false;
  // The database cannot carry out the removal now, so the wish has to be remembered in local
  // storage. The same script is then set once more, and that must not cancel the removal.
  await page.clearDurable();
  page.storage.setItem(KEY, envelope('secret'));
  await page.flushPendingWrites();
  expect(database.record?.payload).toEqual({ script: 'secret' });

  database.writes = true;
  const next = start();
  // The next page makes up for the removal while reading, and afterwards drops the mark that asked
  // for it. The settings survive.
  expect((await next.storage.getItem(KEY)).state).toMatchObject({ speed: 1, lastOutput: '' });
  expect([database.record, local.get(KEY)?.longformPendingDurableClear]).toEqual([null, undefined]);
  await next.storage.removeItem(KEY);
  expect([database.record, local.size]).toEqual([null, 0]);
});

test('leaving the page saves it, though the window became the writing one only after the store was made', async () => {
  let role: PersistenceRole = 'unknown';
  // The role is passed as a function, so it can be asked for anew at each use. A value read at
  // creation would stay "unknown" and nothing would be saved.
  const page = start(() => role);
  page.installLifecycleFlush();
  role = 'main';
  await page.storage.getItem(KEY);
  page.storage.setItem(KEY, envelope('last words'));
  // No timer is advanced and nothing is awaited after the event, so the handler must write script
  // and settings to local storage before it returns.
  dispatchEvent(new Event('pagehide'));
  expect(local.get(KEY)?.state).toEqual({ script: 'last words', speed: 1 });
});
