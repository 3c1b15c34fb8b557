/*
 * Checks that the slot hands out null while it is taken, and that a release called twice doesn't
 * free the next holder's place.
 */
import { expect, test } from 'vitest';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';

test('one synthesis at a time, and a late release frees nobody else’s place', () => {
  const first = acquireSynthesis();
  expect(acquireSynthesis()).toBeNull();
  first?.();
  const second = acquireSynthesis();
  first?.();
  expect(acquireSynthesis()).toBeNull();
  second?.();
});
