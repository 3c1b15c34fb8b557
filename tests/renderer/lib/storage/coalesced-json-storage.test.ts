/*
 * Checks the queue that gathers JSON writes and stores them later, so that frequent changes do not
 * each reach storage. A value is queued as a function, replaced by a newer one for the same key,
 * and written by a timer, by a flush or when the page is hidden. Nothing is written before
 * `configurePersistenceRole('main')`. Fake timers starting at 0 make the moment of each write
 * exact.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createCoalescedJsonStorage } from '#page/lib/storage/coalesced-json-storage.ts';

/** A storage object whose writes are recorded and can be made to fail. */
function memory() {
  const items = new Map<string, string>();
  const writes: [number, string][] = [];
  return {
    items,
    writes,
    full: false,
    getItem: (key: string) => items.get(key) ?? null,
    removeItem: (key: string) => void items.delete(key),
    setItem(key: string, text: string) {
      // `full` is read through `this` at each call, so a test can switch it on the object later.
      if (this.full) throw new DOMException('', 'QuotaExceededError');
      writes.push([Date.now(), text]);
      items.set(key, text);
    },
  };
}

let store: ReturnType<typeof memory>;
let warnings: string[];
/**
 * `store` is looked up when it is needed, since `beforeEach` puts a new one in its place.
 */
const create = () => createCoalescedJsonStorage({ storage: () => store, warn: (text) => void warnings.push(text) });

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  store = memory();
  warnings = [];
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => vi.useRealTimers();
});

test('a steady stream of writes is stored once a second, a single one after a short quiet', () => {
  const storage = create();
  storage.configurePersistenceRole('main');
  // Writes come every 100 ms from 0 to 1900, so the quiet of 250 ms never passes and the limit of
  // one second decides. At 1000 the timer fires before the write of that moment is queued and
  // stores 900; the next batch ends at 2000 with 1900. 'last' is queued at 3000, alone, and is
  // stored at 3250.
  for (let at = 0; at < 1950; at += 100) {
    storage.queueJsonWrite('draft', () => at);
    vi.advanceTimersByTime(100);
  }
  vi.advanceTimersByTime(1000);
  storage.queueJsonWrite('draft', () => 'last');
  vi.advanceTimersByTime(1000);
  expect(store.writes).toEqual([
    [1000, '900'],
    [2000, '1900'],
    [3250, '"last"'],
  ]);
});

test('an unchanged value is not written, and cancelling an old write keeps the newer one', () => {
  const storage = create();
  storage.configurePersistenceRole('main');
  store.items.set('draft', '{"a":1}');
  storage.queueJsonWrite('draft', () => ({ a: 1 }));
  // The text equals what is stored already, so the write counts as attempted and skipped.
  expect(storage.flushPendingWrites()).toMatchObject({ attempted: 1, skipped: 1, written: 0 });
  const cancelOld = storage.queueJsonWrite('draft', () => 'old');
  storage.queueJsonWrite('draft', () => 'new');
  // Cancelling applies to the write it came from; 'new' has taken that place in the queue and must
  // survive.
  cancelOld();
  storage.flushPendingWrites();
  expect(store.items.get('draft')).toBe('"new"');
});

test('until a window says that it is the one that writes, nothing reaches storage but reads see it', () => {
  const writer = create();
  const zustand = writer.createZustandJsonStorage();
  store.items.set('gone', '1');
  zustand.setItem('kept', { a: 1 });
  zustand.removeItem('gone');
  vi.advanceTimersByTime(5000);
  // Reads answer from the queue first: 'kept' is seen before it is stored, and 'gone' reads as
  // null although storage still has it.
  expect([zustand.getItem('kept'), zustand.getItem('gone'), store.items.get('gone')]).toEqual([{ a: 1 }, null, '1']);
  writer.configurePersistenceRole('main');
  vi.advanceTimersByTime(250);
  expect([...store.items]).toEqual([['kept', '{"a":1}']]);
  expect(() => writer.configurePersistenceRole('readonly')).toThrow('Persistence role is already main');

  const reader = create();
  // Queued before the role is known and again after it: neither may reach storage from a window
  // that is read-only.
  reader.queueJsonWrite('kept', () => 'overwritten');
  reader.configurePersistenceRole('readonly');
  reader.queueJsonWrite('kept', () => 'overwritten');
  vi.advanceTimersByTime(5000);
  expect(store.items.get('kept')).toBe('{"a":1}');
});

test('a full storage is reported once and the value is written as soon as there is room', () => {
  const storage = create();
  storage.configurePersistenceRole('main');
  store.items.set('draft', '"stored"');
  store.full = true;
  storage.queueJsonWrite('draft', () => 'new');
  vi.advanceTimersByTime(250);
  // The timer at 250 ms has failed once already and this flush fails again, yet there is one
  // warning. `discarded: 0` shows that the value stays queued for the next flush.
  expect(storage.flushPendingWrites()).toMatchObject({ attempted: 1, failed: 1, discarded: 0 });
  expect([warnings, store.items.get('draft')]).toEqual([
    ['[persistence] write failed for draft (QuotaExceededError)'],
    '"stored"',
  ]);
  store.full = false;
  expect(storage.flushPendingWrites().written).toBe(1);
  expect(store.items.get('draft')).toBe('"new"');
});

test('a suspended key takes no writes until it is resumed; values that fail are dropped with a warning', () => {
  const storage = create();
  storage.configurePersistenceRole('main');
  storage.queueJsonWrite('draft', () => 1);
  const resume = storage.suspendJsonWrites((key) => key === 'draft');
  storage.queueJsonWrite('draft', () => 2);
  // Neither the value queued before the suspension nor the one queued during it is attempted.
  expect(storage.flushPendingWrites().attempted).toBe(0);
  resume();
  storage.queueJsonWrite('draft', () => 3);
  storage.queueJsonWrite('broken', () => {
    throw new TypeError('secret');
  });
  expect(storage.flushPendingWrites()).toMatchObject({ attempted: 2, written: 1, discarded: 1 });
  // The warning carries the key and the kind of error but not its message, which could contain
  // what the user wrote.
  expect(warnings).toEqual(['[persistence] provide failed for broken (TypeError)']);
});

test('hiding or leaving the page writes at once', () => {
  const page = new EventTarget();
  const view = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  const storage = createCoalescedJsonStorage({ storage: () => store, pageHideTarget: page, visibilityTarget: view });
  storage.configurePersistenceRole('main');
  storage.installPersistenceLifecycleFlush();
  storage.queueJsonWrite('draft', () => 1);
  // The event also comes when a page turns visible, and then nothing is flushed. The fake clock
  // stands still in this test, so the writes below come from the events alone.
  view.dispatchEvent(new Event('visibilitychange'));
  expect(store.items.has('draft')).toBe(false);
  view.visibilityState = 'hidden';
  view.dispatchEvent(new Event('visibilitychange'));
  expect(store.items.get('draft')).toBe('1');
  storage.queueJsonWrite('draft', () => 2);
  page.dispatchEvent(new Event('pagehide'));
  expect(store.items.get('draft')).toBe('2');
});
