/*
 * Checks the journal, which keeps texts and drafts in IndexedDB beside local storage, so that what
 * local storage lost in a crash can be played back. A journal takes writes at once, `flush` waits
 * until they are in the database, and `playBack` in a new journal stands for the next start. The
 * tests with a real database share one, so what one leaves there is still present in the next.
 */
import { expect, test, vi } from 'vitest';
import { openDatabase, type Database } from '#page/lib/storage/indexed-db.ts';
import { createJournal, JOURNAL_STORES } from '#page/lib/storage/journal.ts';

/** Local storage as the disk has it: `lag` gives the state that a killed browser leaves. */
function disk(entries: Record<string, string> = {}) {
  const map = new Map(Object.entries(entries));
  return {
    storage: () => ({
      getItem: (key: string) => map.get(key) ?? null,
      setItem: (key: string, text: string) => void map.set(key, text),
      removeItem: (key: string) => void map.delete(key),
    }),
    copy: () => Object.fromEntries(map),
  };
}
const database = openDatabase('ondrelle.kept', JOURNAL_STORES);

test('what the disk had missed is played back, and nothing that it has newer', async () => {
  const before = disk();
  const first = createJournal({ database, storage: before.storage });
  for (const key of ['script', 'theme', 'gone']) first.texts.setItem(key, 'old');
  // The copy is taken before the changes below, so it has the old texts, as a disk that lagged
  // behind would.
  const onDisk = before.copy();
  first.texts.setItem('script', 'new');
  first.texts.removeItem('gone');
  first.writeDraft('clip', { file: new File(['sound'], 'clip.wav') });
  first.writeDraft('new-voice', { name: 'Mara' });
  // Writing null removes the draft, and the removal has to survive the restart too.
  first.writeDraft('new-voice', null);
  await first.flush();

  // 'script' and 'gone' are still as old as on the disk and are brought up to date. 'theme' has a
  // text that the journal never wrote, so it is taken as newer and left alone.
  const after = disk({ ...onDisk, theme: 'changed by hand' });
  const second = createJournal({ database, storage: after.storage });
  await second.playBack();
  expect(after.copy()).toMatchObject({ script: 'new', theme: 'changed by hand' });
  expect(second.texts.getItem('gone')).toBeNull();
  expect(second.readDraft('new-voice')).toBeUndefined();
  const { file } = second.readDraft('clip') as { file: File };
  expect([file.name, await file.text()]).toEqual(['clip.wav', 'sound']);
});

test('a write that fails is tried again until it works, with the newest text; one that hangs is slow', async () => {
  let full = true;
  let hangs = false;
  const written: string[] = [];
  // Stands before the real database: it refuses while `full` is set, and while `hangs` is set it
  // gives a promise that never settles.
  const limited: Database = {
    run: (mode, action) => {
      if (hangs) return new Promise(() => {});
      return full ? Promise.reject(new DOMException('', 'QuotaExceededError')) : database.run(mode, action);
    },
  };
  const journal = createJournal({
    database: limited,
    storage: disk().storage,
    onAttempt: (trouble) => written.push(trouble ?? 'safe'),
    warn: () => {},
  });
  // Just these two timers are faked; IndexedDB goes on working in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  journal.texts.setItem('script', 'first');
  await expect(journal.flush()).rejects.toMatchObject({ name: 'QuotaExceededError' });
  journal.texts.setItem('script', 'second');
  await expect(journal.flush()).rejects.toMatchObject({ name: 'QuotaExceededError' });
  full = false;
  vi.advanceTimersByTime(2000);
  await journal.flush();
  expect(written).toEqual(['failed', 'failed', 'safe']);

  hangs = true;
  journal.texts.setItem('script', 'third');
  journal.writeDraft('recording', new Blob([new Uint8Array(100_000)]));
  // Lets waiting promise callbacks run before the clock is moved.
  await Promise.resolve();
  vi.advanceTimersByTime(5000);
  // A long recording may take its time.
  expect(written.at(-1)).toBe('safe');
  // With 100,000 bytes to write, the limit lies between 5000 and 5010 ms, so the size of the draft
  // adds a little to the time allowed.
  vi.advanceTimersByTime(10);
  expect(written.at(-1)).toBe('slow');
  vi.useRealTimers();

  const next = createJournal({ database, storage: disk().storage });
  await next.playBack();
  // 'third' hung and never reached the database, so the last text that was stored comes back.
  expect(next.texts.getItem('script')).toBe('second');
});

test('a database that the browser has begun anew is told, but not the first one', async () => {
  // Answers each call with an empty list, as a newly created database would.
  const empty: Database = { run: () => Promise.resolve([] as never) };
  const told: string[] = [];
  const start = async (name: string, entries: Record<string, string>) => {
    const { storage } = disk(entries);
    await createJournal({ database: empty, storage, onLoss: () => told.push(name) }).playBack();
  };
  await start('first', { 'ondrelle.setup.complete.v1': '1' });
  // The entry in local storage shows that a journal was kept before, so an empty database means a
  // loss. In the first case there are other data but no such entry, and nothing is told.
  await start('damaged', { 'ondrelle.journal': '{"script":1}' });
  expect(told).toEqual(['damaged']);
});

test('a draft that damage has made unreadable is told and dropped, and keeps no other from opening', async () => {
  const first = createJournal({ database, storage: disk().storage });
  first.writeDraft('whole', { text: 'One' });
  await first.flush();
  // As the browser hands out a value whose file is damaged.
  await database.run('readwrite', (storeOf) => storeOf('drafts').put(null, 'damaged'));
  const onLoss = vi.fn();
  const next = createJournal({ database, storage: disk().storage, onLoss });
  await next.playBack();
  expect(next.readDraft('whole')).toEqual({ text: 'One' });
  expect(onLoss).toHaveBeenCalledOnce();
  // Dropping the damaged draft also deletes it from the database, so the next start does not
  // report it again.
  await next.flush();
  expect(await database.run('readonly', (storeOf) => storeOf('drafts').getAllKeys())).not.toContain('damaged');
});

test('of two windows that write the same draft at the same moment both go on with what the disk has', async () => {
  const open = async () => {
    const window = createJournal({ database, otherWindows: new BroadcastChannel('same draft') });
    await window.playBack();
    return window;
  };
  // Both windows have played back before either writes, so neither knows of the other's draft.
  const [one, other] = [await open(), await open()];
  one.writeDraft('new-call', { text: 'First' });
  other.writeDraft('new-call', { text: 'Second' });
  await Promise.all([one.flush(), other.flush()]);
  const third = await open();
  // The windows hear of each other through the channel a little later, hence the polling. 'Second'
  // was written last and is what the disk has, so `one` must give up its own text.
  await expect
    .poll(() => [one, other, third].map((window) => window.readDraft('new-call')))
    .toEqual([1, 2, 3].map(() => ({ text: 'Second' })));
});
