/*
 * Sets a length for one text and asks what it is for another. The clone settings hold the length
 * together with its text, and `lengthFor` compares the two on each look.
 */
import { expect, test } from 'vitest';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { lengthFor, setLengthFor, settleLength } from '#page/lib/takes/take-length.ts';

const shop = 'Welcome to our little shop by the sea.';
const lengthOf = (text: string) => lengthFor(cloneSettingsStore.getState(), text);

// Two of eight words changed or four added still count as the same text, as does one of nine signs
// in Japanese. Eight words added to eight do not.
test.each([
  ['corrected words keep it', shop, 'Welcome to our small shop at the sea.', '40'],
  ['words added keep it', shop, `${shop} We open at nine.`, '40'],
  ['so do corrections where no spaces part the words', '今日は良い天気です', '今日は悪い天気です', '40'],
  ['another script goes without', shop, 'The train to Hamburg leaves from platform nine.', ''],
  ['a long one that begins with it, too', shop, `${shop} The train to Hamburg leaves from platform nine.`, ''],
  ['and an empty one', shop, '', ''],
])('a length belongs to the text it was set for: %s', (_, text, next, length) => {
  setLengthFor(text, '40');
  // Asking for another text must not drop the length, so the first text is asked again.
  expect([lengthOf(text), lengthOf(next), lengthOf(text)]).toEqual(['40', length, '40']);
});

test('a length that is set before the words belongs to the first ones spoken with it', () => {
  setLengthFor('', '40');
  expect(lengthOf(shop)).toBe('40');
  settleLength(shop);
  expect([lengthOf(shop), lengthOf('Something else entirely')]).toEqual(['40', '']);
});

// An empty `durationText` waits for its first words, while null fits no text.
test('one from a time when nobody noted its text counts for none', () => {
  expect(lengthFor({ duration: '40', durationText: null }, shop)).toBe('');
});
