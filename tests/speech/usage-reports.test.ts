/*
 * Runs the speech service against a local collector and checks which usage events reach it. Events
 * arrive on their own time, so they gather in one array, and one that was sent without consent
 * would show up as an extra entry.
 */
import { until } from '#tests/support/app.ts';
import { startUsageCollector } from '#tests/support/outside/usage-collector.ts';
import { startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

test('a usage event leaves the machine only while somebody has said yes, and without what was written', async () => {
  const heard: unknown[] = [];
  const url = await startUsageCollector((event) => heard.push(event));
  const speech = await startSpeech({ env: { KESTRANE_ANALYTICS_URL: url } });
  const answer = (enabled: boolean) => speech.post('/api/settings/analytics', { enabled }, 'PUT');
  const report = (event: string, props: object = {}) => speech.post('/api/settings/analytics/event', { event, props });

  expect(await speech.json('/api/settings/analytics')).toEqual({ available: true, opted_in: false, prompted: false });
  await report('before_any_answer');
  await answer(false);
  await report('after_a_no');
  await answer(true);
  // Consent is given here, yet a name in free text is not passed on.
  await report('Ada’s secret');
  await report('take_made', { language: 'en', text: 'a secret', text_length: 8, engine_id: '/home/ada' });
  await until('the event', () => heard.length > 0);
  await answer(false);
  await report('after_another_no');
  await answer(true);
  // This allowed event gives the refused one before it time to turn up.
  await report('last');
  await until('the last event', () => heard.length > 1);
  expect(heard).toEqual([
    { event: 'take_made', props: { language: 'en', text_length: 8 } },
    { event: 'last', props: {} },
  ]);

  // The second case keeps the address, so the switch outweighs it.
  for (const env of [{}, { KESTRANE_ANALYTICS_URL: url, KESTRANE_ANALYTICS_DISABLED: '1' }])
    expect(await (await startSpeech({ env })).json('/api/settings/analytics')).toMatchObject({ available: false });
});
