/*
 * Drives the stored list of transcriptions and the function that turns a running dictation into
 * one entry of it. Both work on the same localStorage key, so a test can plant raw JSON there and
 * then read back what loading makes of it. Adding and removing rewrite the list and tell
 * subscribers. The storage is emptied before each test because entries would otherwise carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { keepDictation } from '#page/lib/dictation/keep-dictation.ts';
import {
  addTranscription,
  loadTranscriptions,
  nextTranscriptionId,
  removeTranscription,
  subscribeTranscriptions,
  TRANSCRIPTIONS_KEY,
} from '#page/lib/dictation/transcription-history.ts';

beforeEach(() => localStorage.clear());

test('the newest stands first, and ids rise whatever the clock says', () => {
  // A stored id about eleven days ahead of the clock: a new id taken from the clock alone would be
  // lower and break the rising order.
  const future = Date.now() + 1e9;
  localStorage.setItem(
    TRANSCRIPTIONS_KEY,
    JSON.stringify([{ id: future, text: 'of a later clock' }, [], { text: 'old' }]),
  );
  const heard: string[][] = [];
  const stop = subscribeTranscriptions((entries) => heard.push(entries.map(({ text }) => text)));
  const first = addTranscription({ text: 'one', language: '', speakers: [] });
  expect(first).toMatchObject({ id: future + 1, language: 'unknown', duration_s: 0, segments: [] });
  expect(first).not.toHaveProperty('speakers');
  expect(addTranscription({ text: 'two' }).id).toBe(future + 2);
  removeTranscription(first.id);
  stop();
  // The empty array among the stored entries is dropped, while the entry without an id stays.
  expect(heard.at(-1)).toEqual(['two', 'of a later clock', 'old']);
  expect(nextTranscriptionId([{ id: 'x' }, {}])).toBeLessThan(future);
});

test('only old words that were typed elsewhere give way, and no number of entries refuses new ones', () => {
  // An earlier version left no marks.
  const unmarked = Array.from({ length: 200 }, (_, at) => ({ id: 200 - at, text: 'An interview' }));
  localStorage.setItem(TRANSCRIPTIONS_KEY, JSON.stringify(unmarked));
  keepDictation({ typed: true })({ text: 'Shown, and never typed' }, 'unsettled');
  for (let letter = 1; letter <= 202; letter++) {
    const keep = keepDictation({ typed: true });
    keep({ text: 'Letter' });
    keep({ text: String(letter) });
  }
  addTranscription({ text: 'A note' });
  const kept = loadTranscriptions().map(({ text }) => text);
  // One note, letters 202 down to 3, the unsettled text and 200 unmarked interviews make 1 + 200 +
  // 1 + 200 = 402. Letters 1 and 2 are what gave way.
  expect([kept.length, kept[0], kept[1], kept[200], kept[201], kept[202]]).toEqual([
    402,
    'A note',
    'Letter 202',
    'Letter 3',
    'Shown, and never typed',
    'An interview',
  ]);
});

test('a dictation is one entry that grows, and begins anew once somebody has removed it', () => {
  const keep = keepDictation();
  // Blank text starts no entry, but once there is one, the same line break is added to its text.
  expect(keep({ text: '\n' })).toBeUndefined();
  const id = keep({ text: 'Dear Ines,', duration_s: 1, segments: [{ start: 4, end: 5, text: 'Dear Ines,' }] });
  addTranscription({ text: 'of another window' });
  keep({ text: '\n' });
  // After a broken connection its seconds begin anew.
  keep({ text: 'i write', refined_text: 'I write', duration_s: 2, segments: [{ start: 1, end: 3, text: 'i write' }] });
  expect(loadTranscriptions()).toMatchObject([
    { text: 'of another window' },
    { id, text: 'Dear Ines,\ni write', refined_text: 'Dear Ines,\nI write', duration_s: 3 },
  ]);
  // The later segment is moved by 5, the end of the one before it: 1 to 3 becomes 6 to 8.
  expect(loadTranscriptions()[1]?.segments[1]).toMatchObject({ start: 6, end: 8 });
  removeTranscription(id!);
  expect(keep({ text: 'once more' })).toBeGreaterThan(id!);
});

test('each entry is removed by itself, also where an id stands twice or is missing', () => {
  const stored = [
    { id: 7, text: 'newer' },
    { id: 7, text: 'older' },
    { text: 'a' },
    { id: 1, text: 'b' },
    { text: 'c' },
  ];
  for (const { text } of stored) {
    localStorage.setItem(TRANSCRIPTIONS_KEY, JSON.stringify(stored));
    // Ids given on loading have to tell the two sevens apart and be the same on the next load, or
    // the wrong entry would go.
    const shown = loadTranscriptions();
    // What was read before finds its entry after other changes too.
    addTranscription({ text: 'new' });
    removeTranscription(shown.find((entry) => entry.text === text)!.id);
    const others = stored.filter((entry) => entry.text !== text).map((entry) => entry.text);
    expect(loadTranscriptions().map((entry) => entry.text)).toEqual(['new', ...others]);
  }
});

test('a history that can’t be read is kept aside before another begins, and nothing is removed from it', () => {
  for (const unreadable of ['{"version":2}', '[{"text":"cut o', 'x'.repeat(3e6)]) {
    // The storage isn't cleared between rounds, so the copy kept aside is replaced by the latest
    // unreadable value.
    localStorage.setItem(TRANSCRIPTIONS_KEY, unreadable);
    expect(loadTranscriptions()).toEqual([]);
    expect(() => removeTranscription(1)).toThrow();
    addTranscription({ text: 'next' });
    expect(localStorage.getItem('ondrelle.transcriptions.unreadable')).toBe(unreadable);
    expect(loadTranscriptions()).toHaveLength(1);
  }
});

test('without room it fails, tells nobody and leaves the history as it was', () => {
  addTranscription({ text: 'kept' });
  const listener = vi.fn();
  const stop = subscribeTranscriptions(listener);
  // Eleven million characters are more than a browser's localStorage takes, so the write itself
  // throws.
  expect(() => addTranscription({ text: 'x'.repeat(11e6) })).toThrow();
  stop();
  expect(listener).not.toHaveBeenCalled();
  expect(loadTranscriptions().map(({ text }) => text)).toEqual(['kept']);
});
