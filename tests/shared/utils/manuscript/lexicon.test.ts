/*
 * Turns typed rows into a map from word to pronunciation, and checks that two rows for one word
 * are refused instead of one silently winning.
 */
import { expect, test } from 'vitest';
import { duplicateWords, lexiconMap } from '#shared/utils/manuscript/lexicon.ts';

test('pronunciations are sent by word, and never two of one', () => {
  const row = (word: string, pronunciation: string) => ({ word, pronunciation });
  // Both sides are trimmed and a row with an empty side is left out, so two empty words are no
  // duplicates. The word __proto__ has to become an entry of its own, not the prototype of the
  // map.
  const rows = [row(' SQL ', ' sequel '), row('Nguyen', ' '), row('', 'x'), row('', 'y'), row('__proto__', 'p')];
  expect(Object.entries(lexiconMap(rows))).toEqual([
    ['SQL', 'sequel'],
    ['__proto__', 'p'],
  ]);
  // Case and padding don't tell words apart, and rows without a pronunciation count here too.
  expect(duplicateWords([row('Hello', ''), row('hello ', '')])).toBe(true);
  expect(() => lexiconMap([row('a', 'x'), row('A', 'y')])).toThrow('Duplicate pronunciation words');
});
