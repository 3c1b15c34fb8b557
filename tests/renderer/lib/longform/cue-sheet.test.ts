/*
 * Checks the cue sheet of a rendered book, from chapter lengths to start times and from the
 * output's path to the sheet's file name.
 */
import { expect, test } from 'vitest';
import { buildCueSheet, cueSheetFor } from '#page/lib/longform/cue-sheet.ts';
import type { RenderChapter } from '#page/lib/longform/draft.ts';

test('each delivered chapter has its time, counted in whole milliseconds', () => {
  // Lost adds no time and takes no number, so the untitled chapter is the second. A blank
  // duration_ms gives way to 61.5 s, while 1000 ms wins over 9 s: starts are 0, 61.5 and 62.5 s,
  // cut to full seconds. The -5 counts as no length.
  const chapters = [
    { title: 'Intro\tand\nmore', status: 'done', duration_ms: ' ', duration_s: 61.5 },
    { title: 'Lost', status: 'failed', duration_s: 100 },
    { title: ' ', status: 'cached', duration_ms: 1000, duration_s: 9 },
    { title: 'Back', status: 'done', duration_ms: -5 },
    { title: 'End', status: 'done' },
  ] as unknown as RenderChapter[];
  const sheet = cueSheetFor(chapters, 'books/My Book.M4B', (position) => `Kapitel ${position}`);
  expect(sheet).toEqual({
    filename: 'My Book.txt',
    body: '00:00:00\tIntro and more\n00:01:01\tKapitel 2\n00:01:02\tBack\n00:01:02\tEnd',
  });
  expect(buildCueSheet([{ title: 'Late', time: 360_061 }])).toBe('100:01:01\tLate');
});

test.each([
  ['a\\b.mp3', 'b.txt'],
  ['book.wav', 'cuesheet.txt'],
  ['', undefined],
])('the sheet of %j is called %j', (output, filename) => {
  expect(cueSheetFor([{ title: 'One', status: 'done' }], output)?.filename).toBe(filename);
  expect(cueSheetFor([{ title: 'One', status: 'failed' }], output)).toBeNull();
});
