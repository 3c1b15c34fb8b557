/*
 * Checks how a script's words are spread over the sound, how they are cut and which one is heard
 * at a given time. Chapters get their spans first, from their own lengths or a share of the whole,
 * and the words lie within them.
 */
import { expect, test } from 'vitest';
import type { RenderChapter } from '#page/lib/longform/draft.ts';
import { activeWordIndex, buildLyricsTimeline } from '#page/lib/longform/lyrics-timeline.ts';

const done = (duration_s?: number): RenderChapter => ({
  title: '',
  status: 'done',
  ...(duration_s !== undefined && { duration_s }),
});
const failed: RenderChapter = { title: 'Two', status: 'failed' };

/**
 * Holds two, one and three words; the marks in brackets are none. Over 12 s that makes 2 s a word,
 * so the chapters last 4, 2 and 6 s.
 */
const THREE = '# One\na b\n# Two\nc [pause]\n# Three\n[slow]d[/slow] e f';

test.each([
  [
    'by their own lengths, without the chapter that failed',
    [done(10), failed, done(6)],
    99,
    ['One 0-10', 'Three 10-16'],
  ],
  ['by the whole length when one has none', [done(10), done(), done(6)], 12, ['One 0-4', 'Two 4-6', 'Three 6-12']],
  ['by the whole length when the chapters are others', [done(10)], 6, ['One 0-2', 'Two 2-3', 'Three 3-6']],
  ['not at all before the length is known', [], Number.NaN, []],
  ['with a chapter of no length', [done(-1), done(1), done(1)], 0, ['One 0-0', 'Two 0-1', 'Three 1-2']],
])('words are timed %s', (_how, chapters, duration, expected) => {
  const timeline = buildLyricsTimeline(THREE, { chapters, duration });
  expect(timeline.chapters.map(({ title, start, end }) => `${title} ${start}-${end}`)).toEqual(expected);
  // chapterIndex counts the chapters in the timeline, not those in the script: with Two failed,
  // Three has index 1.
  expect(timeline.chapters.map(({ wordStart }) => timeline.words[wordStart]?.chapterIndex)).toEqual(
    expected.map((_, at) => at),
  );
});

// The marks after [/slow] and [/fast] join the word before them, while a mark behind a blank, as
// in the French spelling, is a word of its own.
test('what closes a sentence stays at its word behind markup', () => {
  const { words } = buildLyricsTimeline('An [slow]affable way[/slow]. [fast]No[/fast]!” Quoi ?', { duration: 6 });
  expect(words.map(({ text }) => text)).toEqual(['An', 'affable', 'way.', 'No!”', 'Quoi', '?']);
});

// A piece ends after its last mark in a row, so a closing bracket or a run such as ……！ isn't torn
// from its words.
test('without blanks between words, marks part what is heard', () => {
  const { words } = buildLyricsTimeline(
    '「雨だ。」と太郎は言った。「もう、[slow]帰ろう[/slow]。」雨が……！“走！”，他说。 Yes, he… said.',
    {
      duration: 6,
    },
  );
  expect(words.map(({ text }) => text)).toEqual([
    '「雨だ。」',
    'と太郎は言った。',
    '「もう、',
    '帰ろう。」',
    '雨が……！',
    '“走！”，',
    '他说。',
    'Yes,',
    'he…',
    'said.',
  ]);
});

test('the word that is heard is the last one that has begun', () => {
  const { words } = buildLyricsTimeline('a b c', { duration: 6 });
  // The words begin at 0, 2 and 4 s. Past the end the last one stays; before the start, or without
  // a valid time, there is none.
  expect([-1, Number.NaN, 0, 1.9, 2, 5, 99].map((time) => activeWordIndex(words, time))).toEqual([
    -1, -1, 0, 0, 1, 2, 2,
  ]);
  const twoAtOnce = [0, 0, 1].map((start) => ({ text: '', start, end: 1, chapterIndex: 0 }));
  expect(activeWordIndex(twoAtOnce, 0)).toBe(1);
});
