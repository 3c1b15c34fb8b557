/*
 * Cuts imported text into story lines in three modes, and checks where a cut may fall. Headings
 * become lines of their own in each mode.
 */
import { expect, test } from 'vitest';
import { splitStoryText, type SplitMode } from '#page/lib/longform/story-import.ts';

// Single line feeds part paragraphs only if the text has no blank line; a line of spaces and tabs
// counts as blank.
test.each<[mode: SplitMode, text: string, lines: string[]]>([
  ['paragraphs', 'One\nTwo\r\nThree', ['One', 'Two', 'Three']],
  ['paragraphs', 'One\n \t\nTwo\nThree\n # Four \nFive\n## Six', ['One', 'Two\nThree', '# Four', 'Five', '## Six']],
  ['chapters', '# One\n\nTwo\n\nThree\n# Four', ['# One', 'Two\n\nThree', '# Four']],
  ['sentences', '# One\nTwo.\nThree.', ['# One', 'Two.\nThree.']],
])('%s of %j', (mode, text, lines) => {
  expect(splitStoryText(text, mode)).toEqual(lines);
});

test('pieces of limited size end with a sentence, else between words, and never within markup or a character', () => {
  const split = (text: string, cap?: number) => splitStoryText(text, 'sentences', cap);
  expect(split('x'.repeat(400)).map(({ length }) => length)).toEqual([180, 180, 40]);
  // A limit of 5000 is lowered to 2000; in the next case, a limit of 10 still leaves a sentence of
  // 26 characters whole.
  expect(split('x'.repeat(2100), 5000).map(({ length }) => length)).toEqual([2000, 100]);
  expect(split('It is a quarter past nine. [pause 0.5s] Nobody came.', 10)).toEqual([
    'It is a quarter past nine.',
    '[pause 0.5s] Nobody came.',
  ]);
  expect(split('A door of 3.5 metres stands in the open field', 40)).toEqual([
    'A door of 3.5 metres stands in the open',
    'field',
  ]);
  // The emoji takes two code units, at 39 and 40, so a cut at 40 would halve it; the piece ends at
  // 39 instead.
  expect(split(`${'x'.repeat(39)}😀${'y'.repeat(9)}`, 40)).toEqual(['x'.repeat(39), `😀${'y'.repeat(9)}`]);
});
