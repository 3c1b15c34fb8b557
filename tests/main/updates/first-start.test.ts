import { afterEach, expect, test, vi } from 'vitest';
import type { Host } from '#main/life/host.ts';
import { watchFirstStart } from '#main/updates/first-start.ts';

afterEach(() => vi.useRealTimers());

function start(rendered: () => boolean) {
  vi.useFakeTimers();
  const exit = vi.fn();
  const page = { destroyed: () => false, evaluate: async () => rendered() };
  const host = { mainWindow: { destroyed: () => false, page }, headlessOwner: false, shell: { app: { exit } } };
  const trial = { pass: vi.fn(), fail: vi.fn() };
  const hasComeUp = vi.fn();
  return { exit, trial, hasComeUp, watch: watchFirstStart(host as unknown as Host, trial, hasComeUp) };
}

test('a version has come up once its page shows something', async () => {
  let rendered = false;
  const { exit, trial, hasComeUp, watch } = start(() => rendered);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(hasComeUp).not.toHaveBeenCalled();
  rendered = true;
  await vi.advanceTimersByTimeAsync(200_000);
  expect(hasComeUp).toHaveBeenCalledOnce();
  watch.close();
  expect([exit, trial.fail].map((call) => call.mock.calls.length)).toEqual([0, 0]);
});

test('an update whose window stays empty fails in the end, or when somebody has waited for it and closes it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const alone = start(() => false);
  await vi.advanceTimersByTimeAsync(125_000);
  expect(alone.exit).toHaveBeenCalledWith(1);

  const closedAtOnce = start(() => false);
  await vi.advanceTimersByTimeAsync(2_000);
  closedAtOnce.watch.close();
  expect(closedAtOnce.trial.fail).not.toHaveBeenCalled();

  const closedLater = start(() => false);
  await vi.advanceTimersByTimeAsync(20_000);
  closedLater.watch.close();
  expect(closedLater.trial.fail).toHaveBeenCalledOnce();
});
