import { expect, test } from 'vitest';
import { dictationSeparator, joinDictationText, sherpaSummaryTail } from '#shared/utils/capture-protocol.ts';

test.each([
  [['Dear Ines,', 'hello'], 'Dear Ines, hello'],
  [['你好', '世界'], '你好世界'],
  [['Tokyo', '東京'], 'Tokyo東京'],
  [['one\n', 'two'], 'one\ntwo'],
  [[' \tone ', undefined, '', 'two\nthree '], 'one two\nthree'],
])('%j is joined to %j', (pieces, text) => expect(joinDictationText(pieces)).toBe(text));

test.each([
  ['one two three', ['one', 'two'], 'three'],
  ['one twofold', ['one', 'two'], ''],
  ['one two', ['one', 'two'], ''],
  ['something else', ['one', 'two'], ''],
  [' whole ', [], 'whole'],
  ['你好世界', ['你好'], '世界'],
])('of %j what follows %j is %j', (summary, committed, tail) =>
  expect(sherpaSummaryTail(summary, committed)).toBe(tail),
);

test('nothing stands between a text and no text', () => expect(dictationSeparator('', 'one')).toBe(''));
