/*
 * Checks how captureException holds failures back until analytics is switched on, and drops them
 * when it is switched off.
 */
import { expect, test } from 'vitest';
import type { AnalyticsEvent } from '#shared/utils/usage-event.ts';
import { captureException, disableAnalytics, enableAnalytics, setAnalyticsSender } from '#page/lib/analytics.ts';

test('failures that wait for an answer go with a no, and are never many', () => {
  const sent: AnalyticsEvent[] = [];
  setAnalyticsSender(async (event) => void sent.push(event));
  const fail = (times: number) => {
    captureException(new Error('a secret'), 'renderer:uncaught');
    for (let time = 0; time < times; time++) captureException(new TypeError('a secret'), 'renderer:task');
  };
  // This makes eleven failures, one Error and then ten TypeErrors. Ten are kept, so the oldest
  // gives way.
  fail(10);
  expect(sent).toEqual([]);
  enableAnalytics();
  // The exact match also proves that the message stays out of the event.
  const kept = { event: 'renderer_error', props: { error_class: 'TypeError', stage: 'renderer:task' } };
  expect(sent).toEqual(Array.from({ length: 10 }, () => kept));
  disableAnalytics();
  fail(1);
  enableAnalytics();
  expect(sent).toHaveLength(10);
});
