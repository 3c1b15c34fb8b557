/*
 * Checks the store that keeps one longform document in IndexedDB: what it returns after a restart,
 * after its database was deleted, and when reading fails. An empty store reads as null, while
 * damage and a missing database reject, so a caller can tell the two apart and does not take a
 * broken document for a new one.
 */
import { expect, test, vi } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import {
  createIndexedDbLongformStore,
  type LongformDurableRecord,
} from '#page/lib/storage/indexed-db-longform-store.ts';

const NAME = 'kestrane.longform';
const record = (script: string): LongformDurableRecord => ({ schema: 1, revision: 1, payload: { script } });

test('a document is there for the next start, and after another window has replaced the database', async () => {
  const store = createIndexedDbLongformStore(undefined, NAME);
  expect(await store.read()).toBeNull();
  await store.write(record('once'));
  expect(await createIndexedDbLongformStore(undefined, NAME).read()).toEqual(record('once'));

  // The deletion succeeds once open connections are closed, so `store` has to let go of its own
  // and open a new database for the next write.
  await new Promise((resolve) => (indexedDB.deleteDatabase(NAME).onsuccess = resolve));
  await store.write(record('again'));
  expect(await store.read()).toEqual(record('again'));
  await store.clear();
  expect(await store.read()).toBeNull();
});

test('a full disk is told in words that people know', async () => {
  const store = createIndexedDbLongformStore(undefined, NAME);
  await store.clear();
  const full = new DOMException('Encountered full disk while opening backing store', 'QuotaExceededError');
  vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(() => {
    throw full;
  });
  await expect(store.read()).rejects.toThrow(tr('tts_errors.disk_full'));
  vi.restoreAllMocks();
});

test('a damaged record is an error and no empty document; a closed database can open later', async () => {
  const store = createIndexedDbLongformStore(undefined, NAME);
  // One record for each rule: an unknown schema, a negative revision, and a missing revision with
  // a list as payload.
  const damaged = [
    { ...record('x'), schema: 2 },
    { ...record('x'), revision: -1 },
    { schema: 1, payload: [] },
  ];
  for (const value of damaged) {
    await store.write(value as never);
    await expect(store.read()).rejects.toMatchObject({ name: 'DataError' });
  }
  // The store asks for the factory again after a failure, so the same `late` works as soon as
  // there is one.
  let factory: IDBFactory | undefined;
  const late = createIndexedDbLongformStore(() => factory, 'ondrelle.electron.longform.projects');
  await expect(late.read()).rejects.toMatchObject({ name: 'NotSupportedError' });
  factory = indexedDB;
  expect(await late.read()).toBeNull();
});
