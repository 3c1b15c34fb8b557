/*
 * Runs the analytics of the page against a pretended backend and checks which answer to the
 * consent question and which events reach it, and in what order. `listen` installs the routes and
 * returns the one list that both answers and events are written to, so their order can be
 * compared. `useStudio` makes one failure and one workflow event for the tests to look for. The
 * query cache, the early answer and the collector address are shared by the tests, so they are
 * reset around each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AnalyticsConsentBanner } from '#page/features/analytics/analytics-consent-banner.tsx';
import { AnalyticsRuntime } from '#page/features/analytics/analytics-runtime.ts';
import { earlyAnswer } from '#page/features/analytics/early-answer.ts';
import { SetupFunnel } from '#page/features/analytics/setup-funnel.ts';
import { AnalyticsToggle } from '#page/features/settings/privacy/privacy-toggle.tsx';
import { capture, captureException, disableAnalytics } from '#page/lib/analytics.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { getBackendStatusSnapshot } from '#page/lib/backend/status.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => {
  queryClient.clear();
  localStorage.clear();
  earlyAnswer.save(null);
  // The `.invalid` domain is reserved and does not resolve, so a request that did go out would
  // reach no real host.
  outsideAddresses.usageCollector = 'https://usage.invalid';
  // Vitest runs a function returned from `beforeEach` once the test is over, also after a failure,
  // so neither the collector address nor running analytics carries over.
  return () => {
    outsideAddresses.usageCollector = null;
    disableAnalytics();
  };
});
afterEach(() => vi.unstubAllGlobals());

const UNANSWERED = { available: true, opted_in: false, prompted: false };

/** What reaches the backend, in order: its answers, and the events with the page that they tell of. */
function listen(consent: object) {
  const heard: string[] = [];
  let kept = consent;
  answerRequests({
    'GET /api/settings/analytics': () => ({ body: kept }),
    'GET /setup/status': { body: { models_ready: true } },
    async 'PUT /api/settings/analytics'(request) {
      const { enabled } = (await request.json()) as { enabled: boolean };
      // Answers share the list with the event names, which is what lets a test demand that 'yes'
      // comes before the first event.
      heard.push(enabled ? 'yes' : 'no');
      // The answer is kept for later reads: after a yes to `UNANSWERED`, the next GET gives
      // opted_in true and prompted true.
      kept = { ...kept, opted_in: enabled, prompted: true };
      return { body: {} };
    },
    async 'POST /api/settings/analytics/event'(request) {
      heard.push(((await request.json()) as { event: string }).event);
      return { body: {} };
    },
  });
  return heard;
}

const frame = () => (
  <>
    <AnalyticsRuntime />
    <AnalyticsConsentBanner />
    <p>{'shown'}</p>
  </>
);

const useStudio = () => {
  captureException(new Error('a secret'), 'renderer:task');
  capture('workflow_action', { stage: 'dub:upload' });
};

// The first one: what is known of the answer stays with the page.
test('failures from before the answer is known are sent once it turns out to be yes', async () => {
  // Both calls come before any route or component exists, so whatever arrives later must have been
  // held in the page.
  captureException(new Error('a secret'), 'renderer:task');
  capture('workflow_action', { stage: 'dub:upload' });
  const heard = listen({ ...UNANSWERED, opted_in: true, prompted: true });
  const { unmount } = await showStudio({ pages: { '/': () => null }, frame });
  await expect.poll(() => heard).toContain('pageview');
  // Of the two early calls only the failure was held; the workflow event from the same moment is
  // gone. The filter leaves out other events, such as the pageview just waited for.
  expect(heard.filter((event) => event === 'renderer_error' || event === 'workflow_action')).toEqual([
    'renderer_error',
  ]);
  await unmount();
});

test('no event is sent or kept before the answer is yes, nor after a no', async () => {
  // `early` is the answer given before the setup, `consent` what the backend holds. An early no is
  // passed on if the backend was never answered, but an early yes does not override a no already
  // stored there. Where analytics are not available, even a yes on both sides sends nothing.
  const cases: [name: string, consent: object, early: boolean | null, heard: string[]][] = [
    ['unanswered', UNANSWERED, null, []],
    ['refused', { ...UNANSWERED, prompted: true }, null, []],
    ['impossible', { available: false, opted_in: true, prompted: true }, true, []],
    ['refused before setup', UNANSWERED, false, ['no']],
    ['refused later', { ...UNANSWERED, prompted: true }, true, []],
  ];
  for (const [name, consent, early, expected] of cases) {
    queryClient.clear();
    // Saving null matters too: without it the early answer of the previous case would still hold.
    earlyAnswer.save(early === null ? null : { enabled: early, settled: false });
    const heard = listen(consent);
    useStudio();
    const { unmount } = await showStudio({ pages: { '/': () => null }, frame });
    await expect.poll(() => queryClient.isFetching()).toBe(0);
    useStudio();
    // For an empty list this passes at once, so it cannot notice a late event. The pause and the
    // second check below are there for that.
    await expect.poll(() => heard, { message: name }).toEqual(expected);
    // Whatever was kept would be sent now.
    await new Promise((done) => setTimeout(done, 100));
    expect(heard, name).toEqual(expected);
    await unmount();
  }
});

test('a yes from before the setup reaches the backend first, and then what was counted since', async () => {
  earlyAnswer.save({ enabled: true, settled: false });
  const heard = listen(UNANSWERED);
  await showStudio({ pages: { '/': () => null }, frame });
  await expect.poll(() => heard).toContain('pageview');
  // The position is the point: no event may arrive before the backend knows of the consent.
  expect(heard[0]).toBe('yes');
  expect(heard).toContain('backend_first_ready');
  // Handing the answer over leaves it as it was and marks it as settled.
  expect(earlyAnswer.getState()).toEqual({ enabled: true, settled: true });
  await expect.element(page.getByRole('complementary')).not.toBeInTheDocument();
});

test('whoever was never asked is asked once, and closing the question is a no', async () => {
  const heard = listen(UNANSWERED);
  await showStudio({ pages: { '/': () => null }, frame });
  const banner = page.getByRole('complementary', { name: 'Help improve Ondrelle?' });
  await banner.getByRole('button', { name: 'Close (nothing is shared)' }).click();
  await expect.element(banner).not.toBeInTheDocument();
  await expect.poll(() => heard).toEqual(['no']);
  useStudio();
  expect(heard).toEqual(['no']);
});

test('each failure of an installation counts once, and nothing after the first setup', () => {
  const funnel = new SetupFunnel();
  // Flattens each event to its name followed by the values of its props, as in 'setup_failed
  // failed DISK_FULL', so that a step can be compared as plain text.
  const seen = (stage: string, code?: string, completed = false, canSend = true) =>
    funnel
      .observe({ stage, ...(code && { failure: { code } }) } as unknown as BackendStatus, completed, canSend)
      .map(({ name, props }) => [name, ...Object.values(props)].join(' '));
  // The calls run while this array is built, all on one funnel, so their order is its history. A
  // repeated DISK_FULL is silent, but counts again after a new 'installing'. The first 'ready'
  // comes with canSend false and gives only setup_completed; backend_first_ready follows at the
  // next look, when sending is possible.
  const steps: [told: string[], expected: string[]][] = [
    [seen('installing'), ['setup_started checking']],
    [seen('failed', 'DISK_FULL'), ['setup_failed failed DISK_FULL']],
    [seen('failed', 'DISK_FULL'), []],
    [seen('installing'), ['setup_started checking']],
    [seen('failed', 'DISK_FULL'), ['setup_failed failed DISK_FULL']],
    [seen('installing'), ['setup_started checking']],
    [seen('ready', undefined, false, false), ['setup_completed']],
    [seen('ready'), ['backend_first_ready']],
    [seen('ready'), []],
    [seen('installing', 'DISK_FULL', true), []],
  ];
  for (const [told, expected] of steps) expect(told).toEqual(expected);
});

// The last one: the page goes on to hold that its backend is another computer’s.
test('the answer of another computer’s owner is neither followed, nor asked for, nor changed', async () => {
  const remote = { stage: 'ready', baseUrl: '', port: 1, managed: false, remote: true, elapsedMs: 0, logTail: [] };
  bridgeDouble({ backend: { getStatus: () => Promise.resolve(remote as BackendStatus) } });
  // The first consent would otherwise bring up the question, the second would otherwise let events
  // through.
  for (const consent of [UNANSWERED, { available: true, opted_in: true, prompted: true }]) {
    queryClient.clear();
    earlyAnswer.save({ enabled: true, settled: false });
    const heard = listen(consent);
    const { unmount } = await showStudio({
      pages: { '/': () => null },
      frame: () => (
        <>
          {frame()}
          <AnalyticsToggle />
        </>
      ),
    });
    // The page must know that the backend is remote before the studio is used, or the check would
    // test the local case.
    await expect.poll(() => getBackendStatusSnapshot().remote).toBe(true);
    useStudio();
    await new Promise((done) => setTimeout(done, 100));
    expect(heard).toEqual([]);
    await expect.element(page.getByRole('complementary')).not.toBeInTheDocument();
    await expect.element(page.getByRole('switch')).not.toBeInTheDocument();
    // Still unsettled: the answer given on this computer was not handed to the other one.
    expect(earlyAnswer.getState()?.settled).toBe(false);
    await unmount();
  }
});
