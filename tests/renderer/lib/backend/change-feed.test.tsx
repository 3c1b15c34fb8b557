/*
 * Mounts RealtimeEventSync with a double of WebSocket and a query client that only notes which
 * queries it is told to refresh. Stages pushed through the bridge double decide whether a
 * connection is wanted, and the tests then open, feed and close the sockets by hand. Timeouts are
 * faked, so the waits between attempts can be measured to the millisecond.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { RealtimeEventSync } from '#page/lib/backend/change-feed.ts';
import type { BackendStage } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

/** Opens when the test says so, or fails at once. */
class Socket {
  static opened: Socket[] = [];
  static refuse = false;
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  onerror?: () => void;
  onclose?: (() => void) | null;
  constructor() {
    Socket.opened.push(this);
    // Put off by a microtask, because the handlers are assigned only after the constructor has
    // returned. Called at once, onerror would still be undefined and the failure would go
    // unnoticed.
    if (Socket.refuse) queueMicrotask(() => this.onerror?.());
  }
  close() {
    this.onclose?.();
  }
}

let host: ReturnType<typeof bridgeDouble>;
const stage = (next: BackendStage) =>
  host.push('backend:status', {
    stage: next,
    baseUrl: '',
    port: 1,
    managed: true,
    remote: false,
    elapsedMs: 0,
    logTail: [],
  });
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/**
 * Notes the first part of each refreshed key instead of refreshing. `taken` empties the same list
 * that it returns, so each expectation sees only what came since the last one.
 */
async function follow() {
  const client = new QueryClient();
  const refreshed: unknown[] = [];
  vi.spyOn(client, 'invalidateQueries').mockImplementation(
    async (filter) => void refreshed.push(filter?.queryKey?.[0]),
  );
  await render(
    <QueryClientProvider client={client}>
      <RealtimeEventSync />
    </QueryClientProvider>,
  );
  // Pushed after rendering, when the component has had its chance to subscribe to the bridge.
  stage('ready');
  await pass(0);
  return { refreshed, taken: () => refreshed.splice(0) };
}

beforeEach(() => {
  // Only these two are faked; promises and the other clocks run on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('WebSocket', Socket);
  answerRequests({ 'GET /health': { body: {} } });
  host = bridgeDouble();
  Object.assign(Socket, { opened: [], refuse: false });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a notice refreshes what it touches, and a new connection what may have been missed', async () => {
  const { taken } = await follow();
  await expect.poll(() => Socket.opened.length).toBe(1);
  const [socket] = Socket.opened;
  socket!.onopen!();
  expect(taken()).toEqual([]);
  // An unknown kind, a kind that isn't a string, JSON that isn't an object and text that isn't
  // JSON: each is passed over without an exception and without a refresh.
  for (const data of ['{"kind":"ping"}', '{"kind":3}', '["profiles"]', 'profiles']) socket!.onmessage!({ data });
  expect(taken()).toEqual([]);
  socket!.onmessage!({ data: '{"kind":"model_status"}' });
  expect(taken()).toEqual(expect.arrayContaining(['engines', 'dictation', 'performance-profile']));
  // Somebody may have copied older files into the library meanwhile.
  window.dispatchEvent(new Event('focus'));
  expect(taken()).toEqual(expect.arrayContaining(['profiles', 'dub-history']));

  socket!.close();
  await pass(1000);
  await expect.poll(() => Socket.opened.length).toBe(2);
  // Unlike the first opening, which refreshed nothing, this one follows a gap in which notices may
  // have been lost.
  Socket.opened[1]!.onopen!();
  expect(taken()).toEqual(expect.arrayContaining(['profiles', 'history', 'engines', 'projects']));

  stage('failed');
  // A whole minute is twice the longest wait between attempts, so no attempt is merely late: none
  // is made while the backend is down.
  await pass(60_000);
  expect(Socket.opened).toHaveLength(2);
  stage('ready');
  await expect.poll(() => Socket.opened.length).toBe(3);
});

test('failed attempts come further and further apart', async () => {
  Socket.refuse = true;
  await follow();
  // The wait doubles from one second and stops growing at 30. One millisecond before it is over
  // there are still at + 1 sockets; the last millisecond brings the next. Seven waits after the
  // first socket make eight.
  for (const [at, seconds] of [1, 2, 4, 8, 16, 30, 30].entries()) {
    await expect.poll(() => Socket.opened.length).toBe(at + 1);
    await pass(seconds * 1000 - 1);
    expect(Socket.opened).toHaveLength(at + 1);
    await pass(1);
  }
  await expect.poll(() => Socket.opened.length).toBe(8);
});
