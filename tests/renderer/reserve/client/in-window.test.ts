/*
 * Checks what a request made through the client ends with while the backend gives no answer, and
 * how soon. Time is faked from 0, so the moment of failure can be read off in seconds, and the
 * bridge double supplies the backend status from which the error text and the window event must
 * follow. The client is imported only once a first double is in place; each test then sets up a
 * double of its own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import type { BackendStatus, CrashRecord } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

// The client decides when it is loaded where the backend is.
bridgeDouble();
const { apiFetch, apiJson } = await import('#page/reserve/client/client.ts');

/**
 * The listeners stay for the whole module and write into this one array, which is why it is
 * emptied in place before each test.
 */
const heard: string[] = [];
for (const name of ['ks:backend-crashed', 'ks:backend-start-failed']) addEventListener(name, () => heard.push(name));

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  heard.length = 0;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const crash: CrashRecord = {
  timestamp: 0,
  version: '1',
  exitCode: null,
  signal: 'SIGKILL',
  uptimeMs: 1000,
  logTail: ['last'],
  acknowledged: false,
};

// The seconds are the fake time at which the request gives up. The crash has timestamp 0 and is
// reported after 3 s, hence "3 s ago" in its text. Without an event in the row, neither of the two
// events may be heard.
test.each<[what: string, status: Partial<BackendStatus>, seconds: number, text: string, event?: string]>([
  ['a crash', { stage: 'crashed', lastCrash: crash }, 3, 'crashed (SIGKILL) 3 s ago', 'ks:backend-crashed'],
  ['a stuck job', { stage: 'ready' }, 17, 'running but stopped responding'],
  [
    'a failed start',
    { stage: 'failed', message: 'No model in /home/ann/models' },
    7,
    'The app reported:\n\nNo model in ~/models\n\n',
    'ks:backend-start-failed',
  ],
  ['nothing known', { stage: 'idle' }, 7, tr('backendUnreachable.contact_never')],
])('a request without an answer says why: %s', async (_what, status, seconds, text, event) => {
  bridgeDouble({ backend: { getStatus: async () => ({ logTail: [], ...status }) as unknown as BackendStatus } });
  answerRequests({ 'GET /archetypes': () => Promise.reject(new TypeError('Failed to fetch')) });
  // The rejection gets its handler and its time stamp here, before the clock moves. Read after the
  // advance, Date.now() would say 60 s for every row.
  const asked = apiJson('/archetypes').catch((error: unknown) => ({ error, at: Date.now() }));
  await vi.advanceTimersByTimeAsync(60_000);
  const { error, at } = (await asked) as { error: Error; at: number };
  expect(error).toMatchObject({ name: 'ApiError', status: 0, detail: { mode: 'desktop', firstFailureTs: 0 } });
  expect(error.message).toContain(text);
  expect(Math.round(at / 1000)).toBe(seconds);
  expect(heard).toEqual(event ? [event] : []);
});

test('a backend that is starting is waited for, and a cancel ends the wait at once', async () => {
  bridgeDouble({ backend: { getStatus: async () => ({ stage: 'starting' }) as BackendStatus } });
  const made = answerRequests({
    'GET /archetypes': () => {
      if (Date.now() < 60_000) throw new TypeError('Failed to fetch');
      return { body: { items: [] } };
    },
  });
  const asked = apiJson('/archetypes');
  const cancel = new AbortController();
  const cancelled = expect(apiFetch('/archetypes', { signal: cancel.signal })).rejects.toMatchObject({
    name: 'AbortError',
  });
  await vi.advanceTimersByTimeAsync(10_000);
  cancel.abort();
  await cancelled;
  // Only the request that was not cancelled is left by now. At most 35 attempts may fall into the
  // next 52 s, so one a second would be too many, and the first attempt from 60 s on gets the
  // answer.
  const before = made.length;
  await vi.advanceTimersByTimeAsync(52_000);
  expect(await asked).toEqual({ items: [] });
  expect(made.length - before).toBeLessThan(36);
});
