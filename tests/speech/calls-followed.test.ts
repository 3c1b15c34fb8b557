/*
 * Follows one call with five readers at once, each on a connection that is cut at random, and
 * compares what they end up with to the service's own record. Every reader feeds snapshots and
 * streamed events into the page's reducer, so the test covers the order in which these two sources
 * may overtake each other.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { CallRecord } from '#shared/wire/calls.ts';
import { parseCallEvent } from '#page/lib/calls/call-event.ts';
import { initialLiveState, liveCallReducer, type LiveCallAction } from '#page/lib/calls/live-call-state.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';

/** The same sequence for the same seed, from 0 to 1. */
function chance(seed: number) {
  let state = seed;
  // The seed must not be 0, which would stay 0 for ever. Seed 1 gives 16807 / 2147483647, about
  // 0.000008, and then about 0.13. The products stay far below 2^53, so no digit is lost.
  return () => (state = (state * 16_807) % 2_147_483_647) / 2_147_483_647;
}

/** Follows a call as the page does, on a line that breaks at random. */
async function followWithCuts(speech: Speech, id: string, seed: number) {
  const random = chance(seed);
  let state = initialLiveState();
  const apply = (action: LiveCallAction) => (state = liveCallReducer(state, action));
  const read = async () => apply({ type: 'snapshot', call: await speech.json<CallRecord & object>(`/calls/${id}`) });
  await read();
  let cuts = 0;
  while (!state.ended) {
    const line = new AbortController();
    const breaks = sleep(random() * 700).then(() => line.abort());
    // The record is read at its own random moment, so a snapshot may arrive before, between or
    // after the events of this connection.
    const snapshot = sleep(random() * 100).then(read);
    try {
      const { body } = await speech.fetch(`/calls/${id}/events`, { signal: line.signal });
      let rest = '';
      for await (const piece of body!.pipeThrough(new TextDecoderStream())) {
        // A chunk may end inside a message, so the last part is kept until its blank line arrives.
        const messages = (rest + piece).split('\n\n');
        rest = messages.pop()!;
        for (const message of messages) {
          const event = parseCallEvent(message.replace(/^(?:.*\n)*?data: /, ''));
          if (event) apply({ type: 'event', event });
        }
      }
    } catch (error) {
      if (!line.signal.aborted) throw error;
    }
    // Also waits when the stream has ended early, so that no timer or snapshot of this round
    // reaches into the next.
    await Promise.all([breaks, snapshot]);
    apply({ type: 'interrupted' });
    cuts += 1;
    await sleep(random() * 400);
  }
  return { cuts, readAgain: read };
}

test('however often the events of a call break off, what the page knows ends as the service has it', async () => {
  const speech = await startSpeech({ conditions: { phone: { speed: 2, ringMs: 500, interrupts: true } } });
  const form = formOf({ name: 'Agent', kind: 'design', instruct: 'female, young adult' });
  const { id: voice } = (await (await speech.post('/profiles', form)).json()) as { id: string };
  const order = { to: '+441632960123', brief: 'Book a table for two at seven.', profile_id: voice, max_minutes: 5 };
  const { call } = (await (await speech.post('/calls', order)).json()) as { call: CallRecord };
  const following = Promise.all([1, 2, 3, 4, 5].map((seed) => followWithCuts(speech, call.id, seed)));
  const read = () => speech.json<CallRecord & object>(`/calls/${call.id}`);
  // Hung up in the middle of a sentence.
  await expect.poll(async () => (await read()).transcript?.length, { timeout: 100_000 }).toBeGreaterThanOrEqual(4);
  await sleep(300);
  await speech.post(`/calls/${call.id}/hangup`, {});
  const followers = await following;

  // The text is complete only when the stream closes, so this also shows that an ended call
  // doesn't hold its listeners.
  await (await speech.fetch(`/calls/${call.id}/events`)).text();
  expect((await speech.fetch('/calls/nobody/events')).status).toBe(404);
  const record = await read();
  for (const { cuts, readAgain } of followers) {
    expect(cuts).toBeGreaterThan(5);
    const { lines, ...rest } = await readAgain();
    expect(lines).toEqual(record.transcript!.map((line) => ({ ...line, final: true })));
    expect(rest).toMatchObject({
      status: record.status,
      outcome: record.outcome,
      summary: record.summary,
      durationS: record.duration_s,
      ended: true,
      takeover: false,
      agentState: null,
    });
  }
}, 150_000);
