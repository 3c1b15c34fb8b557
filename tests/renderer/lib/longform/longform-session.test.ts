/*
 * Checks how the two open documents, stories and audiobook, are restored, stored, locked during a
 * render and kept in step between windows. The session and the browser's storage are shared by
 * these tests, so a test that marks a render as active has to clear that mark again. Writes are
 * held back at first, which is why pending ones are flushed before the storage is read.
 */
import { expect, test } from 'vitest';
import { loadDocument } from '#page/lib/longform/longform-drafts.ts';
import {
  documentNumber,
  editLongform,
  longformSession,
  replaceLongform,
  updateDraft,
} from '#page/lib/longform/longform-session.ts';
import { restoreLongformDraft } from '#page/lib/longform/draft.ts';
import { openDatabase } from '#page/lib/storage/indexed-db.ts';
import { createJournal, JOURNAL_STORES } from '#page/lib/storage/journal.ts';
import { flushLocalStore, playBackLocalStore, readDraft } from '#page/lib/storage/local-store.ts';
import { flushPendingWrites } from '#page/lib/storage/page-storage.ts';

test('a stored document keeps what is sound in it', () => {
  const cover = { path: 'covers/a.png', name: 'a.png', width: 900 };
  // Each field is judged for itself: a bad entry or value is dropped or replaced by its default,
  // and the rest stays. The numeric id, the nameless character and the numeric year go, and so
  // does the publisher, though it is a string. JSON.parse is needed for voiceCast because it makes
  // `__proto__` an ordinary own key, while an object literal would set the prototype.
  const draft = restoreLongformDraft({
    script: 'Once.',
    lines: [
      { id: 1, text: 'No id' },
      { id: 'a', text: 'Yes.' },
    ],
    cast: [{ id: 'ann' }, { id: 'bo', name: 'Bo' }],
    globalSpeed: 0.4,
    format: 'wav',
    loudness: 'loud',
    metadata: { author: 'Ann', year: 1999, publisher: 'Nobody' },
    cover,
    voiceCast: JSON.parse('{ "__proto__": "demo0001", "Bo": 7 }') as unknown,
    overrides: { seed: 3, numStep: 'many' },
    unknown: true,
  });
  expect(draft).toMatchObject({
    script: 'Once.',
    lines: [{ id: 'a', text: 'Yes.' }],
    cast: [{ id: 'bo', name: 'Bo' }],
    globalSpeed: 1,
    format: 'm4b',
    loudness: 'off',
    cover,
    overrides: { seed: 3, numStep: null },
  });
  expect(Object.entries(draft!.voiceCast)).toEqual([['__proto__', 'demo0001']]);
  expect(draft!.metadata).toEqual({ author: 'Ann' });
  expect(draft).not.toHaveProperty('unknown');
});

test('a document that can’t be read is put aside before another takes its place', () => {
  const lines = [{ id: '1', text: 'Hi.' }];
  // Both documents lie under one key. The stories part has no script and counts as unreadable,
  // which must not cost the audiobook its text.
  localStorage.setItem(
    'ondrelle.longform.v1',
    JSON.stringify({ stories: { lines }, audiobook: { lines, script: 'Once.' } }),
  );
  expect([loadDocument('stories').draft.lines, loadDocument('audiobook').draft.script]).toEqual([[], 'Once.']);
  expect(readDraft('unreadable-longform')).toEqual({ stories: { lines } });
});

test('while a render runs no document changes but for its output', () => {
  const before = documentNumber('audiobook');
  expect(replaceLongform('audiobook', { script: 'Spoken.' })).toBe(true);
  expect(documentNumber('audiobook')).not.toBe(before);
  // Stands in for a running render. A render of stories locks the audiobook as well: the edit is
  // dropped without a word, the replacement answers false, and updateDraft still gets the output
  // through.
  longformSession.setState({ active: 'stories' });
  editLongform('audiobook', { script: 'Typed.' });
  expect(replaceLongform('audiobook', {})).toBe(false);
  updateDraft('audiobook', { output: 'book.m4b' });
  longformSession.setState({ active: null });
  flushPendingWrites();
  expect(loadDocument('audiobook').draft).toMatchObject({ script: 'Spoken.', output: 'book.m4b' });
});

test('of two documents that were never saved another window tells which one it has open', async () => {
  await playBackLocalStore();
  // A second journal on the same database and channel name plays the other window. A
  // BroadcastChannel reaches other channel objects of its name within the same page too.
  const another = createJournal({
    database: openDatabase('ondrelle.kept', JOURNAL_STORES),
    otherWindows: new BroadcastChannel('ondrelle.kept'),
  });
  replaceLongform('stories', { title: 'Draft' });
  flushPendingWrites();
  // The document must be in the database before the second journal plays it back, or there would
  // be no number to read.
  await flushLocalStore();
  await another.playBack();
  const { fields } = another.readDraft('stories') as { fields: { number: number } };
  const write = (change: { title: string; number?: number }) => {
    another.writeDraft('stories', { fields: { ...fields, ...change }, parts: {} });
    // Gives a time to just the changed fields, one millisecond ahead, so that they count as newer
    // than what this window wrote.
    another.writeDraft('stories/times', Object.fromEntries(Object.keys(change).map((name) => [name, Date.now() + 1])));
  };
  const title = () => longformSession.getState().drafts.stories.title;
  const before = documentNumber('stories');
  write({ title: 'Corrected' });
  await expect.poll(title).toBe('Corrected');
  expect(documentNumber('stories')).toBe(before);
  // The same number meant a correction of the open document; a higher one means that another
  // document took its place.
  write({ title: 'Another', number: fields.number + 1 });
  await expect.poll(title).toBe('Another');
  expect(documentNumber('stories')).not.toBe(before);
});
