/*
 * Saves documents through `keptDocument` and checks that they come back whole, first in a single
 * page, then among several windows over one database. A document lies in the local store as an
 * index under its own key, with long fields cut into parts under keys such as 'audiobook/5', and
 * times under 'stories/times'. In the window tests a change goes through `save`, then the
 * document's own flush, then the flush of the window. The tests put other windows' writes before,
 * between or beside these steps.
 */
import { expect, test, vi } from 'vitest';
import { openDatabase, type Database } from '#page/lib/storage/indexed-db.ts';
import { JOURNAL_STORES } from '#page/lib/storage/journal.ts';
import { keptDocument } from '#page/lib/storage/kept-document.ts';
import * as localStore from '#page/lib/storage/local-store.ts';
import { flushDocuments } from '#page/lib/storage/open-documents.ts';
import { PART_SIZE } from '#page/lib/storage/parts.ts';
import { sameJson } from '#shared/utils/same-json.ts';
import { openStorageWindow } from '#tests/support/page/storage-window.ts';

// With `spy` the real functions still run, so drafts are really stored while the calls of
// `writeDraft` can be counted.
vi.mock('#page/lib/storage/local-store.ts', { spy: true });

interface Book {
  title: string;
  script: string;
  lines: { text: string }[] | string;
}

test('whatever is done to a long document, it is read as it was written last, and only what changed is written', () => {
  const writes = vi.mocked(localStore.writeDraft);
  const paragraph = 'The rain fell in torrents — except at “occasional” intervals.\n\n';
  let book: Book = {
    title: 'Night',
    script: paragraph.repeat(20 * Math.ceil(PART_SIZE.text / paragraph.length)),
    lines: Array.from({ length: 20 * PART_SIZE.list }, (_, index) => ({ text: `Line ${index}` })),
  };
  const kept = keptDocument<Book>('audiobook');
  // Counts the writes of a single save. The counter is cleared before `save`, and `flushDocuments`
  // makes the pending save happen now, so the number is complete when it is returned.
  const write = (change: Partial<Book>): number => {
    book = { ...book, ...change };
    writes.mockClear();
    kept.save(() => book);
    flushDocuments();
    return writes.mock.calls.length;
  };
  // Reads through a fresh `keptDocument`, so the comparison doesn't lean on the object that did
  // the writing.
  const read = () => keptDocument<Book>('audiobook').read();
  // The script is at least 20 text parts long and the list exactly 20 list parts, so the first
  // save has to write more than 40 times. This is the measure for the small numbers expected
  // below.
  expect(write({})).toBeGreaterThan(40);

  let seed = 7;
  // A fixed seed makes the same edits in every run, so a failure can be repeated. The first number
  // drawn is 7 * 16807 = 117649, taken modulo `below`. Adding or moving a call changes all edits
  // after it.
  const random = (below: number) => (seed = (seed * 16_807) % 2_147_483_647) % below;
  for (let round = 0; round < 80; round++) {
    const { script, lines } = book as Book & { lines: { text: string }[] };
    const at = random(script.length);
    const line = random(lines.length);
    const typed = random(3) ? 'x' : paragraph.repeat(random(900));
    // The cut is 0 in about a third of the rounds and at most 2 * 19999 = 39998 characters. The
    // list loses one line or none and gains one or none, so a round can also leave it as it was.
    const change = {
      script: script.slice(0, at) + typed + script.slice(at + random(3) * random(20_000)),
      lines: lines.toSpliced(line, random(2), ...(random(2) ? [{ text: 'New' }] : [])),
    };
    const written = write(change);
    // Only rounds that type a single letter are held to the limit, as pasted text can run to 899
    // paragraphs and needs new parts of its own.
    if (typed === 'x') expect(written).toBeLessThan(12);
    expect(read()).toEqual(book);
  }

  // Fields change their kind as well as their size here: a text becomes empty, the list becomes a
  // text of 60000 characters, and at last everything is short enough to need no parts.
  for (const change of [{ script: '' }, { lines: 'A text now. '.repeat(5000) }, { script: 'Short' }, { lines: [] }]) {
    write(change);
    expect(read()).toEqual(book);
  }
  expect(localStore.readDraft('audiobook/1')).toBeUndefined();
});

// Part 5 must be found whether its id is a string or a number and whether `isText` is true or 1.
// The null id and the null entry for `lines` are passed over.
test('an index with odd fields costs no other text, and no part of one that it can’t name', () => {
  localStore.writeDraft('audiobook/5', ['The manuscript.']);
  localStore.writeDraft('audiobook/6', ['Of an unknown field.']);
  for (const script of [
    { isText: true, ids: ['5'] },
    { isText: 1, ids: [5, null] },
  ]) {
    localStore.writeDraft('audiobook', { fields: { title: 'Night' }, parts: { script, lines: null } });
    expect(keptDocument('audiobook').read()).toEqual({ title: 'Night', script: 'The manuscript.' });
  }
  // This index names no parts at all. Reading it must not clear away part 6, which it knows
  // nothing of.
  localStore.writeDraft('audiobook', { fields: null, parts: {} });
  keptDocument('audiobook').read();
  expect(localStore.readDraft('audiobook/6')).toEqual(['Of an unknown field.']);
});

test('what was cleared away isn’t written again by a page that still holds it', () => {
  const kept = keptDocument<{ script: string }>('stories');
  kept.save(() => ({ script: 'x'.repeat(100_000) }));
  flushDocuments();
  // Null in place of the index clears the document while `kept` still holds the text. The next
  // save differs by one letter, so it is a real change and would bring the document back if it
  // were written.
  localStore.writeDraft('stories', null);
  kept.save(() => ({ script: 'x'.repeat(100_001) }));
  flushDocuments();
  expect(keptDocument('stories').read()).toBeUndefined();
});

interface Draft {
  title: string;
  script: string;
}

/**
 * `here` runs code as the given window. `draft` stands for what its page shows: it starts from
 * what is stored, takes over whatever `follow` reports and changes with the user's own typing.
 */
async function openWindow(database: Database) {
  const { here, flush } = await openStorageWindow(database);
  const kept = here(() => keptDocument<Draft>('stories'));
  // Spreading undefined adds nothing, so a window that finds no document starts with empty texts.
  let draft = { title: '', script: '', ...(here(kept.read) as Draft | undefined) };
  kept.follow((next) => void (draft = next as Draft));
  return {
    draft: () => draft,
    type(change: Partial<Draft>) {
      draft = { ...draft, ...change };
      here(() => kept.save(() => draft));
    },
    // Without an argument it writes what was typed before. It calls `this.type`, so it has to be
    // called on the window object and not taken out of it.
    async write(change: Partial<Draft> = {}) {
      this.type(change);
      here(kept.flush);
      await flush();
    },
  };
}

/** In these windows, and in one that opens now. A failed comparison of whole texts would never end. */
const expectEverywhere = (database: Database, draft: Draft, ...windows: Awaited<ReturnType<typeof openWindow>>[]) =>
  expect
    .poll(async () => [...windows, await openWindow(database)].every((window) => sameJson(window.draft(), draft)))
    .toBe(true);

/**
 * Five parts long, so the text can't stay in the index.
 */
const long = (sign: string) => sign.repeat(5 * PART_SIZE.text);

test('what one window writes the other one has, and builds on it', async () => {
  const database = openDatabase('ondrelle.kept', JOURNAL_STORES);
  const [one, other] = [await openWindow(database), await openWindow(database)];
  await one.write({ script: long('a') });
  await expectEverywhere(database, { title: '', script: long('a') }, one, other);
  await other.write({ title: 'Night' });
  await expectEverywhere(database, { title: 'Night', script: long('a') }, one, other);

  // What isn't written yet stays on top of what comes.
  other.type({ title: 'Nights' });
  await one.write({ script: `${long('a')}b` });
  // Waits until the other window's script has arrived beneath the title that is typed but not yet
  // flushed. Only then does writing show that both are kept.
  await expect.poll(() => other.draft().script.length).toBe(long('a').length + 1);
  await other.write();
  await expectEverywhere(database, { title: 'Nights', script: `${long('a')}b` }, one, other);

  // Out of sight a window catches up only when it writes itself.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  // All windows of the test share one `document`, so the mocked getter hides both. `other` catches
  // up through its own write, `one` not before the event below, since restoring the getter fires
  // none.
  await one.write({ script: 'Longer' });
  await other.write({ title: 'Night' });
  vi.restoreAllMocks();
  await expectEverywhere(database, { title: 'Night', script: 'Longer' }, other);
  document.dispatchEvent(new Event('visibilitychange'));
  await expectEverywhere(database, { title: 'Night', script: 'Longer' }, one);

  await one.write({ title: 'Nights', script: 'Short' });
  await expectEverywhere(database, { title: 'Nights', script: 'Short' }, one, other);
  // Once both fields are short, the parts of the earlier long texts must be gone from the database
  // too. Keys there needn't be strings, hence the check of the type.
  const left = await database.run('readonly', (storeOf) => storeOf('drafts').getAllKeys());
  expect(left.filter((key) => typeof key === 'string' && key.startsWith('stories'))).toEqual([
    'stories',
    'stories/times',
  ]);
});

test('words that two windows write at the same moment are in both, and on the disk', async () => {
  const database = openDatabase('ondrelle.kept', JOURNAL_STORES);
  const [one, other] = [await openWindow(database), await openWindow(database)];
  await one.write({ title: 'A book' });
  await expect.poll(() => other.draft().title).toBe('A book');
  // The rounds take each field over the border between short and long in both directions. The 'b'
  // in front shifts the whole long script by one place.
  for (const [title, script] of [
    ['Night', long('a')],
    [long('n'), `b${long('a')}`],
    ['Day', 'Short'],
  ] as const) {
    await Promise.all([one.write({ title }), other.write({ script })]);
    await expectEverywhere(database, { title, script }, one, other);
  }
});

test('a window whose words came too late for the parts that they stand among takes no text from the others', async () => {
  const database = openDatabase('ondrelle.kept', JOURNAL_STORES);
  const one = await openWindow(database);
  await one.write({ title: 'Night', script: long('a') });
  // A bare storage window without a kept document, so the test itself can put an outdated index
  // back by hand.
  const late = await openStorageWindow(database);
  const before = late.here(() => localStore.readDraft('stories')) as object;
  await one.write({ script: 'Short' });
  // The old index still points to the parts of the long script, which 'Short' has replaced. Times
  // 9 ms ahead make both fields look newest: the title wins by that, but the script has lost its
  // parts and must leave 'Short' standing.
  late.here(() => {
    localStore.writeDraft('stories', { ...before, fields: { title: 'Day' } });
    localStore.writeDraft('stories/times', { title: Date.now() + 9, script: Date.now() + 9 });
  });
  await late.flush();
  await expectEverywhere(database, { title: 'Day', script: 'Short' }, one);
});

test('words that another window has written over come back, also from a window that is out of sight', async () => {
  const database = openDatabase('ondrelle.kept', JOURNAL_STORES);
  const one = await openWindow(database);
  await one.write({ title: 'Night', script: 'Long' });
  const late = await openStorageWindow(database);
  const before = late.here(() => [
    ['stories', localStore.readDraft('stories') as object] as const,
    ['stories/times', localStore.readDraft('stories/times') as object] as const,
  ]);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await one.write({ title: 'Day' });
  // Puts the index and the times back as they were before 'Day'. The title on the disk is then an
  // older one with an older time, by which `one` can tell that its own has to return. The document
  // stays hidden until that is checked.
  late.here(() => before.forEach(([key, value]) => localStore.writeDraft(key, value)));
  await late.flush();
  await expectEverywhere(database, { title: 'Day', script: 'Long' }, one);
  vi.restoreAllMocks();
});

test('no part has the name of one that another window writes at the same moment', async () => {
  const database = openDatabase('ondrelle.kept', JOURNAL_STORES);
  const pages = [await openStorageWindow(database), await openStorageWindow(database)];
  // The spy still asks the real clock while its argument is worked out, then time stands still.
  // Both pages thus name their parts in the same millisecond, and only `Math.random`, 0 for one
  // and 0.1 for the other, tells them apart.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  const parts = pages.flatMap(({ here }, at) => {
    vi.spyOn(Math, 'random').mockReturnValue(at / 10);
    return here(() => {
      const kept = keptDocument<Draft>('stories');
      kept.save(() => ({ title: '', script: long('a') }));
      kept.flush();
      return localStore.partsOfDraft('stories').filter((part) => part !== 'stories/times');
    });
  });
  vi.restoreAllMocks();
  expect(parts).toHaveLength(10);
  expect(new Set(parts).size).toBe(10);
});
