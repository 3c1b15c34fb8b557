/*
 * Forces a garbage collection while a 500 ms limit is still pending, then checks that the limit
 * aborts all the same and leaves the signal it was given unaborted.
 */
import { once } from 'node:events';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { orAfter } from '#node/time-limit.ts';

test('a time limit holds although memory is cleared up meanwhile', async () => {
  setFlagsFromString('--expose-gc');
  const clearUp = runInNewContext('gc') as () => void;
  const { signal } = new AbortController();
  const over = once(orAfter(500, signal), 'abort');
  await nextTurn();
  clearUp();
  await over;
  expect(signal.aborted).toBe(false);
}, 20_000);
