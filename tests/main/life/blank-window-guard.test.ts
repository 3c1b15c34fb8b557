import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installBlankWindowGuard } from '#main/life/blank-window-guard.ts';
import { BLANK_CACHE_REPAIR_URL } from '#main/life/recovery-page.ts';
import type { ShellWindow } from '#shell/port.ts';

const PAGE = 'app://ondrelle/index.html';
const RECOVERY = 'data:text/html,recovery';
const never = new Promise<never>(() => {});

/** A window whose page shows what the test says: true, false, or nothing at all. */
function fakeWindow() {
  const listeners: Record<string, (event?: unknown) => void> = {};
  const on = (name: string) => (listener: (event?: unknown) => void) => {
    listeners[name] = listener;
    return () => {
      delete listeners[name];
    };
  };
  const state = { shows: false as boolean | Promise<never>, loads: [] as string[] };
  const page = {
    destroyed: () => false,
    evaluate: async () => await state.shows,
    load: async (url: string) => {
      state.loads.push(url);
      listeners['navigated']?.({ url });
    },
    reload: () => {
      state.loads.push('reload');
      listeners['navigated']?.({ url: PAGE });
    },
    onNavigationStart: on('start'),
    onNavigated: on('navigated'),
    onGone: on('gone'),
    onWillNavigate: on('will'),
  };
  const window = { page, destroyed: () => false, onClosed: on('closed') } as unknown as ShellWindow;
  return { window, state, fire: (name: string, event?: unknown) => listeners[name]?.(event) };
}

const repair = vi.fn(async () => {});
const onRecovery = vi.fn();
const guard = (window: ShellWindow) =>
  installBlankWindowGuard(window, { address: PAGE, recoveryPage: RECOVERY, onRecovery, repair });
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  repair.mockReset();
  onRecovery.mockReset();
});

test('a page that stays empty is loaded three times more, then the recovery page offers one repair', async () => {
  const { window, state, fire } = fakeWindow();
  guard(window);
  await pass(11);
  expect(state.loads).toEqual([]);
  await pass(2 + 6 + 12);
  expect(onRecovery).not.toHaveBeenCalled();
  await pass(18);
  expect(state.loads).toEqual([PAGE, PAGE, PAGE, RECOVERY]);
  expect(onRecovery).toHaveBeenCalledTimes(1);

  const ask = () => {
    const preventDefault = vi.fn();
    fire('will', { url: BLANK_CACHE_REPAIR_URL, preventDefault });
    expect(preventDefault).toHaveBeenCalled();
  };
  repair.mockRejectedValueOnce(new Error('no space'));
  ask();
  await pass(0);
  ask();
  ask();
  expect(repair).toHaveBeenCalledTimes(2);
});

test('nobody repairs what works', () => {
  const { window, fire } = fakeWindow();
  guard(window);
  fire('will', { url: BLANK_CACHE_REPAIR_URL, preventDefault: () => {} });
  expect(repair).not.toHaveBeenCalled();
});

test('a page that was seen working may be busy for as long as it likes', async () => {
  const { window, state, fire } = fakeWindow();
  guard(window);
  state.shows = true;
  fire('navigated', { url: PAGE });
  // Seen early: it may become busy long before the first check.
  await pass(1);
  state.shows = never;
  await pass(600);
  expect(state.loads).toEqual([]);
  // Only its end, or an answer that there is nothing, brings it back.
  fire('gone', 'crashed');
  await pass(0);
  expect(state.loads).toEqual(['reload']);
  // What somebody had open may be what breaks it down.
  fire('gone', 'crashed');
  await pass(0);
  expect(state.loads).toEqual(['reload', PAGE]);
});

test('a page that never answers after its load is taken for an empty one', async () => {
  const { window, state } = fakeWindow();
  state.shows = never;
  guard(window);
  await pass(17);
  expect(state.loads).toEqual([PAGE]);
});
