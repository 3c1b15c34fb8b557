/*
 * Checks that falsy and empty parts are dropped, and that a space joins two sentences unless the
 * first ends in the Japanese full stop.
 */
import { expect, test } from 'vitest';
import { joinSentences } from '#shared/utils/join-sentences.ts';

test.each<[(string | false | null | undefined)[], string]>([
  [['It rains.', false, 'Stay.', ''], 'It rains. Stay.'],
  [['雨だ。', undefined, 'もう帰ろう。', 'Yes.'], '雨だ。もう帰ろう。Yes.'],
  [[null], ''],
])('the sentences %j stand as their language has it', (sentences, text) => {
  expect(joinSentences(sentences)).toBe(text);
});
