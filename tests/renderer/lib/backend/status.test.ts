/*
 * Follows the backend's status from the host's first snapshot and later pushes to what depends on
 * it: whether requests go out, how often polling happens and whether the query library believes it
 * is online. The bridge double lets each test choose when the snapshot arrives, or that it
 * doesn't.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { BackendStage, BackendStatus } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

const status = (stage: BackendStage, more: Partial<BackendStatus> = {}): BackendStatus => ({
  stage,
  baseUrl: 'http://127.0.0.1:3900',
  port: 3900,
  managed: true,
  remote: false,
  elapsedMs: 0,
  logTail: [],
  ...more,
});

// The status lives in module state, so each test imports the modules anew, after its own bridge
// double is in place. A static import at the top would carry one test's stage into the next.
beforeEach(() => void vi.resetModules());
afterEach(() => vi.unstubAllGlobals());

test('pushes win over the older snapshot, and requests go out only while they can be answered', async () => {
  // Filled with the promise's resolver once getStatus is called, so that the snapshot can be made
  // to arrive after a push.
  let answer: (status: BackendStatus) => void = () => {};
  const host = bridgeDouble({ backend: { getStatus: () => new Promise((resolve) => (answer = resolve)) } });
  const { getBackendStatusSnapshot, subscribeBackendStatus } = await import('#page/lib/backend/status.ts');
  const { relaxWhenBackendBusy } = await import('#page/lib/backend/poll.ts');
  const { fetchAddress } = await import('#page/lib/api/client.ts');
  const made = answerRequests({ 'GET /x': { body: 'yes' } });
  expect(getBackendStatusSnapshot().stage).toBe('attaching');
  // Still attaching: the request fails with status 0 and, as the empty list below shows, doesn't
  // reach the network.
  await expect(fetchAddress('/x')).rejects.toMatchObject({ status: 0 });
  expect(made).toEqual([]);

  const leave = subscribeBackendStatus(() => {});
  // The push comes first and the snapshot, asked for earlier, second. Were the later arrival to
  // win, the stage would fall back to "starting".
  host.push('backend:status', status('unresponsive'));
  answer(status('starting'));
  await Promise.resolve();
  expect(getBackendStatusSnapshot().stage).toBe('unresponsive');
  // A busy backend is polled no more often than every 5000 ms: 1000 is raised to that, while 9000
  // is slow enough already and stays.
  expect([relaxWhenBackendBusy(1000), relaxWhenBackendBusy(9000)]).toEqual([5000, 9000]);
  expect((await fetchAddress('/x')).ok).toBe(true);
  // With the last listener gone the subscription at the host has to go too.
  leave();
  expect(host.subscribers('backend:status')).toBe(0);
});

test('a remote backend counts as away while the machine is offline', async () => {
  const host = bridgeDouble({ backend: { getStatus: () => new Promise(() => {}) } });
  const { subscribeBackendStatus } = await import('#page/lib/backend/status.ts');
  const { onlineManager } = await import('@tanstack/react-query');
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const leave = subscribeBackendStatus(() => {});
  host.push('backend:status', status('ready', { remote: true }));
  expect(onlineManager.isOnline()).toBe(false);
  online.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  expect(onlineManager.isOnline()).toBe(true);
  // The machine is online again and this status isn't remote, yet a crashed backend alone is
  // enough to count as offline.
  host.push('backend:status', status('crashed'));
  expect(onlineManager.isOnline()).toBe(false);
  leave();
  online.mockRestore();
  // Left offline, the manager would hold back queries of whatever runs afterwards.
  onlineManager.setOnline(true);
});
