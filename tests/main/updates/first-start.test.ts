/*
 * Drives watchFirstStart on fake timers with a minimal host whose page reports a chosen readiness
 * value. The tests move the clock, then check when the callback and trial.pass run and whether
 * closing the watch calls trial.postpone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Host } from '#main/life/host.ts';
import { watchFirstStart } from '#main/updates/first-start.ts';

afterEach(() => vi.useRealTimers());

function start(usable: () => string | undefined) {
  vi.useFakeTimers();
  const page = { destroyed: () => false, evaluate: async () => usable() };
  const trial = { pass: vi.fn(), postpone: vi.fn() };
  const host = { mainWindow: { destroyed: () => false, page }, headlessOwner: false, trial, observe: () => {} };
  const hasComeUp = vi.fn();
  return { trial, hasComeUp, watch: watchFirstStart(host as unknown as Host, hasComeUp) };
}

test('a version has come up once its page can be worked with, or shows for a while that the backend starts', async () => {
  let usable: string | undefined;
  const { trial, hasComeUp, watch } = start(() => usable);
  await vi.advanceTimersByTimeAsync(90_000);
  expect(hasComeUp).not.toHaveBeenCalled();
  usable = 'now';
  await vi.advanceTimersByTimeAsync(200_000);
  expect(hasComeUp).toHaveBeenCalledOnce();
  expect(trial.pass).toHaveBeenCalledOnce();
  watch.close();
  expect(trial.postpone).not.toHaveBeenCalled();

  // The answer 'soon' is not enough at once: nothing is reported after 25 seconds, but it is after
  // 31 seconds in all.
  const slow = start(() => 'soon');
  await vi.advanceTimersByTimeAsync(25_000);
  expect(slow.hasComeUp).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(6_000);
  expect(slow.hasComeUp).toHaveBeenCalledOnce();
});

test('a version that somebody closes at once gets another chance, but not one whose empty window they had waited for', async () => {
  // Each row holds the seconds until the close, the page's answer and the expected postpone calls.
  // Closing after 2 silent seconds postpones, after 20 it does not.
  for (const [seconds, usable, chances] of [
    [2, undefined, 1],
    [20, undefined, 0],
    [20, 'soon', 1],
  ] as const) {
    const { trial, watch } = start(() => usable);
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    watch.close();
    expect(trial.postpone).toHaveBeenCalledTimes(chances);
  }
});
