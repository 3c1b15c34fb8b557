/*
 * Connects to two X servers in turn and checks that atom numbers learned from one aren't used for
 * the other.
 */
import { expect, test } from 'vitest';
import { startDisplay } from '#tests/support/display.ts';
import { Display } from '#x11/display.ts';

test('each X server is asked by its own numbers, as after a new login', async () => {
  const words = ['ONE', 'TWO', 'THREE'];
  const before = await Display.connect(await startDisplay());
  for (const word of words) await before.atom(word);
  const after = await Display.connect(await startDisplay());
  const known = [];
  // The reversed order gives the words other numbers here, so a number remembered from the first
  // server would yield the wrong name.
  for (const word of words.toReversed()) known.push(await after.ask('GetAtomName', await after.atom(word)));
  expect(known).toEqual(words.toReversed());
  before.close();
  after.close();
});
