/*
 * Runs the sync runtime against a small in-memory backend and the browser's real localStorage. The
 * backend numbers each value it is told; the page asks for what is newer than the number it knows
 * and writes its own changes with that number. Tests play the other devices by telling the backend
 * something, and this device by changing the theme, the storage or the dictation key. The runtime
 * hooks into the Storage prototype while it runs, so some tests also check that the prototype is
 * as before once it has ended.
 */
import { requestOf } from '#shared/wire/request.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startCloudSyncRuntime } from '#page/features/cloud-sync/sync-runtime.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import type { apiJson } from '#page/lib/api/client.ts';
import { localStore } from '#page/lib/storage/local-store.ts';
import { themeStore, updateTheme } from '#page/lib/theme/theme.ts';

const THEME = 'ondrelle.theme.v2';
const APPEARANCE = 'ondrelle.appearance';
const LOCALE = 'ondrelle.locale';
const SHORTCUT = 'ondrelle.shortcut.dictation';
const theme = (mode: string) => ({ mode, light: 'default', dark: 'default' });

interface Sent {
  key: string;
  value: unknown;
  seen_seq: number;
  age_ms?: number;
}

/** A backend that numbers what it is told, and can be away, late or without an answer to writes. */
function backend(keys = [THEME, APPEARANCE, LOCALE]) {
  const sent: Sent[] = [];
  // Holds the latest value of a key under its newest number; an older value is gone once a new one
  // is told.
  const values = new Map<string, { value: unknown; seq: number }>();
  /** `heard`: up to which number the page says that it knows everything. */
  const state = { seq: 1, heard: 0, away: false, beforeAnswer: async () => {} };
  // Counting starts at 1, so the first value told gets number 2.
  const tell = (key: string, value: unknown) => values.set(key, { value, seq: ++state.seq });
  const api = async (...asked: Parameters<typeof requestOf>) => {
    const { address: path, init } = requestOf(...asked);
    if (state.away) throw new ApiError(0, 'away');
    // Raw keys hold plain strings, such as "en", where others hold JSON. A partial value is merged
    // into the one stored here instead of replacing it.
    if (path.endsWith('/keys')) return { keys, raw: [LOCALE, SHORTCUT], partial: [APPEARANCE] };
    if (init.method === 'PUT') {
      const one = JSON.parse(init.body as string) as Sent;
      sent.push(one);
      // A write gets a number like any other value, so the page hears its own change again in a
      // later answer.
      tell(one.key, one.value);
      return {};
    }
    const since = Number(path.split('since=')[1] ?? 0);
    state.heard = since;
    // Made before the wait below, so a delayed answer carries what was true when it was asked for.
    const answer = {
      values: [...values].filter(([, { seq }]) => seq > since).map(([key, { value }]) => ({ key, value })),
      seq: state.seq,
    };
    await state.beforeAnswer();
    return answer;
  };
  const start = async (more = {}) => {
    // With 20 ms between rounds, the waits of 60 ms in the tests leave time for a few of them.
    const stop = await startCloudSyncRuntime({ api: api as typeof apiJson, device: 'desk', intervalMs: 20, ...more });
    // Some tests stop the runtime themselves, so stopping has to bear a second call.
    onTestFinished(stop);
    return stop;
  };
  return { sent, state, tell, start };
}

const storageType = () => Object.getOwnPropertyDescriptors(Storage.prototype);

beforeEach(() => localStorage.clear());

test('a new page takes what other devices have, then tells what only it has, and goes on in both directions', async () => {
  const untouched = storageType();
  const { sent, tell, start } = backend();
  tell(THEME, theme('light'));
  tell(APPEARANCE, { font: 'system' });
  tell('ks_api_key', 'not asked for');
  updateTheme({ mode: 'dark' });
  localStore.setItem(APPEARANCE, JSON.stringify({ font: 'inter', scale: 125 }));
  localStore.setItem(LOCALE, 'en');
  // Three values were told, numbers 2 to 4, so the page has seen 4 when it writes. On this first
  // start the backend's theme wins over the one chosen here, and a key that the backend doesn't
  // list is not stored.
  const stop = await start();

  expect(themeStore.getState().mode).toBe('light');
  expect(JSON.parse(localStore.getItem(APPEARANCE)!)).toEqual({ font: 'system', scale: 125 });
  expect(localStorage.getItem('ks_api_key')).toBeNull();
  expect(sent.map(({ key, seen_seq: seen }) => [key, seen])).toEqual([
    [THEME, 4],
    [APPEARANCE, 4],
    [LOCALE, 4],
  ]);

  sent.length = 0;
  updateTheme({ mode: 'dark' });
  // Session storage shares the prototype with local storage, so a write there must not be taken
  // for a change. Neither may text that isn't JSON or a key outside the list; a removed key is
  // sent as null.
  sessionStorage.setItem(THEME, '{}');
  localStorage.setItem(APPEARANCE, 'no JSON');
  localStore.removeItem(LOCALE);
  localStorage.setItem('another', 'one');
  await expect.poll(() => sent).toHaveLength(2);
  expect(sent).toMatchObject([
    { key: THEME, value: theme('dark') },
    { key: LOCALE, value: null },
  ]);
  tell(THEME, theme('system'));
  await expect.poll(() => themeStore.getState().mode).toBe('system');
  // Still two: what came from the backend is not sent back as a change of this device.
  expect(sent).toHaveLength(2);

  stop();
  expect(storageType()).toEqual(untouched);
  updateTheme({ mode: 'dark' });
  tell(THEME, theme('light'));
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(sent).toHaveLength(2);
  expect(themeStore.getState().mode).toBe('dark');
});

test('a change is never undone by an older one: made during an answer, while the backend was away, or before the start', async () => {
  const { sent, state, tell, start } = backend();
  tell(THEME, theme('light'));
  const stop = await start();

  let answer: (() => void) | undefined;
  // Holds the next answer back. It already carries "system" when the person chooses "dark" here.
  state.beforeAnswer = () => new Promise((resolve) => (answer = resolve));
  tell(THEME, theme('system'));
  await expect.poll(() => answer).toBeDefined();
  const shown: string[] = [];
  onTestFinished(themeStore.subscribe(({ mode }) => shown.push(mode)));
  updateTheme({ mode: 'dark' });
  await expect.poll(() => sent.at(-1)).toMatchObject({ value: theme('dark') });
  // Reset before the held answer is let go, so that later rounds are not held as well.
  state.beforeAnswer = async () => {};
  answer!();
  await new Promise((resolve) => setTimeout(resolve, 60));
  // Every mode since the choice is recorded, so "system" may not appear even for a moment.
  expect(shown).toEqual(['dark']);

  state.away = true;
  updateTheme({ mode: 'light' });
  await new Promise((resolve) => setTimeout(resolve, 60));
  state.away = false;
  await expect.poll(() => sent.at(-1)).toMatchObject({ value: theme('light') });
  const { seq } = state;
  // Waits until the page has heard of its own last write, so that the number it remembers is known
  // below.
  await expect.poll(() => state.heard).toBe(seq);

  stop();
  updateTheme({ mode: 'dark' });
  // The clock is a minute ahead for the next start, which has to find the change made while
  // nothing ran and tell its age. It comes with the number known before the stop, and wins over
  // the "light" that the backend still holds.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  await start();
  vi.restoreAllMocks();
  expect(sent.find(({ age_ms: age = 0 }) => age > 50_000)).toMatchObject({ value: theme('dark'), seen_seq: seq });
  expect(themeStore.getState().mode).toBe('dark');
});

test('a start that finds no room for what it hears leaves nothing behind', async () => {
  const untouched = storageType();
  const { tell, start } = backend();
  // Over six million characters, more than browsers commonly grant localStorage.
  tell(THEME, { mode: 'x'.repeat(6 * 2 ** 20) });
  await expect(start()).rejects.toThrow('quota');
  // A failed start returns nothing to stop it with, so it has to take its hooks back itself.
  expect(storageType()).toEqual(untouched);
});

test('the dictation key follows other devices, and one that is taken here stays theirs', async () => {
  const { sent, tell, start } = backend([SHORTCUT]);
  let accelerator = 'Ctrl+A';
  let chosenAt: number | undefined;
  const host = {
    getShortcut: async () => ({ accelerator, active: true, ...(chosenAt !== undefined && { chosenAt }) }),
    setShortcut: vi.fn(async (next: string) => {
      if (next === 'Ctrl+Taken') throw new Error('Another program has this key');
      accelerator = next;
      return { accelerator, active: true };
    }),
  };
  tell(SHORTCUT, 'Ctrl+B');
  const stop = await start({ capture: host });
  expect(accelerator).toBe('Ctrl+B');
  tell(SHORTCUT, 'Ctrl+Taken');
  // The first call set Ctrl+B at the start, the second is the refused one. After the refusal
  // Ctrl+B stays in use here, but must not be sent as if it had been chosen.
  await expect.poll(() => host.setShortcut).toHaveBeenCalledTimes(2);
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(sent).toEqual([]);
  // Changed without setShortcut, as if chosen elsewhere in the program: the runtime finds out by
  // asking the host.
  accelerator = 'Ctrl+C';
  await expect.poll(() => sent).toMatchObject([{ key: SHORTCUT, value: 'Ctrl+C' }]);
  expect(localStorage.getItem(SHORTCUT)).toBeNull();

  // Chosen long before anybody could be told of it: another device's may be newer.
  stop();
  [accelerator, chosenAt] = ['Ctrl+D', Date.now() - 60_000];
  await start({ capture: host });
  // Needs no polling, because the start ends only after the write has been made.
  expect(sent.at(-1)).toMatchObject({ key: SHORTCUT, value: 'Ctrl+D' });
  expect(sent.at(-1)!.age_ms).toBeGreaterThan(50_000);
});
