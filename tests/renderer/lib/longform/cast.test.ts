/*
 * Checks how characters get their colours and how a line finds its voice, on small casts passed in
 * directly.
 */
import { expect, test } from 'vitest';
import { CAST_COLORS, castVoice, effectiveProfile, nextCastColor } from '#page/lib/longform/cast.ts';

test('a new character gets a colour that nobody has, until all are taken', () => {
  const cast = CAST_COLORS.map((color) => ({ color: color as string }));
  expect(nextCastColor([])).toBe(CAST_COLORS[0]);
  // With the entry at index 3 taken out, its colour is the one nobody has.
  expect(nextCastColor(cast.toSpliced(3, 1))).toBe(CAST_COLORS[3]);
  expect(nextCastColor(cast)).toBe(CAST_COLORS[0]);
  // Here the first colour is worn twice and the others once, so the first of the least used is at
  // index 1.
  expect(nextCastColor([...cast, cast[0]!])).toBe(CAST_COLORS[1]);
});

test('a line speaks in its own voice, else in its character’s; names never find what isn’t theirs', () => {
  const cast = [{ id: 'ann', name: 'Ann', color: '', profileId: 'anna' }];
  expect(effectiveProfile({ character: 'ann', profileId: 'bo' }, cast)).toBe('bo');
  expect(effectiveProfile({ character: 'ann', profileId: null }, cast)).toBe('anna');
  expect(effectiveProfile({ character: '', profileId: null }, cast)).toBeNull();
  const narrator = { id: 'narrator', name: 'Narrator', profileId: 'cy' };
  expect(effectiveProfile({ character: '', profileId: null }, [...cast, narrator])).toBe('cy');
  // A plain lookup of 'toString' would find the function that objects inherit.
  expect([castVoice({}, 'toString'), castVoice({ Ann: 'anna' }, 'Ann')]).toEqual(['', 'anna']);
});
