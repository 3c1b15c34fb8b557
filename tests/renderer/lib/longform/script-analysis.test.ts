/*
 * Checks what is worked out from a raw script before any audio is made: the chapter outline, word
 * counts and running time, warnings about marks, and the text to insert for a new heading. Most
 * inputs pack several edge cases into one string, so a change to one mark can shift several
 * expected figures.
 */
import { expect, test } from 'vitest';
import {
  chapterHeadingSnippet,
  formatRuntimeClock,
  isInCharacters,
  parseChapterOutline,
  scriptStats,
  validateScript,
} from '#page/lib/longform/script-analysis.ts';

const script =
  'Before all.\r\n\r\n# One [voice:Ann]\r\n[voice:Bo]It is\u00a0late,\u2003[laughter]he said. [ok [x]\r\n # Two\r\n[pause]\r';

// Chapter One has six words: the no-break space and the em space separate words, [laughter] and
// [x] are dropped, and the unclosed "[ok" counts as one. The words before the first heading belong
// to no entry here, but scriptStats counts them as a chapter.
test('the outline tells where each chapter stands in the text with single line feeds', () => {
  const text = script.replaceAll('\r\n', '\n');
  const outline = parseChapterOutline(script);
  expect(outline.map(({ title, line, words }) => [title, line, words])).toEqual([
    ['One [voice:Ann]', 3, 6],
    ['Two', 5, 0],
  ]);
  expect(outline.map(({ start, headingEnd }) => text.slice(start, headingEnd))).toEqual([
    '# One [voice:Ann]',
    ' # Two',
  ]);
});

test.each([
  ['', 1, 0, '0:00'],
  [script, 3, 8, '0:03'],
  ['word\t'.repeat(310), 1, 310, '2:00'],
  ['word '.repeat(155 * 61), 1, 155 * 61, '1:01:00'],
  ['# 一\n彼女は静かに本を読んでいる。', 1, 7, '0:03'],
])('figures of %.20s', (text, chapters, words, clock) => {
  const stats = scriptStats(text);
  expect([stats.chapters, stats.words, formatRuntimeClock(stats.runtimeSec)]).toEqual([chapters, words, clock]);
});

test.each([
  ['彼女は静かに本を読んでいる。', true],
  ['雨', true],
  ['She reads 本 quietly.', false],
  ['เธออ่านหนังสือ', false],
  ['', false],
])('the length of %j is told in characters: %s', (text, expected) => {
  expect(isInCharacters(scriptStats(text))).toBe(expected);
});

test('each thing that won’t be heard as it is meant is said once', () => {
  // Ann is reported once although she is named twice, as spaces around a name don't matter; [foo]
  // and [FOO] are one tag too. The capital in [Voice:Ann] makes it an unknown tag, while
  // [LAUGHTER] and [Slow] pass.
  const text =
    '[voice:]a[voice:Ann]b[voice: Ann ]c[voice:demo0001]d[voice:Bo] [foo] [FOO] [LAUGHTER] [Slow]e[/slow] [breath]' +
    '[Voice:Ann] [pause2] [pause 2 s] [emotion:calm]\n# Silent\n[pause]\n# Last\nf';
  const known = { mappedNames: ['Bo'], profileIds: new Set(['demo0001']) };
  const warnings = [
    { type: 'unknown_voice', name: 'Ann' },
    { type: 'empty_chapter', title: 'Silent' },
    { type: 'unknown_tag', tag: '[foo]' },
    { type: 'unknown_tag', tag: '[Voice:Ann]' },
    { type: 'unknown_tag', tag: '[pause2]' },
  ];
  expect(validateScript(text, known)).toEqual(warnings);
  expect(validateScript(text, { ...known, emotionIgnoredBy: 'Piper' })).toEqual([
    ...warnings,
    { type: 'emotion_ignored', name: 'Piper' },
  ]);
});

test.each([
  ['ab|cd', '\n# \n'],
  ['ab\n|', '# '],
  ['|\ncd', '# '],
  ['|', '# '],
])('a heading at the caret in %j', (text, snippet) => {
  // The bar stands for the caret and is taken out first, so its index is the caret's offset in the
  // remaining text.
  expect(chapterHeadingSnippet(text.replace('|', ''), text.indexOf('|'))).toBe(snippet);
});
