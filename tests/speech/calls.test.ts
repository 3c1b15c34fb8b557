import { expect, test } from 'vitest';
import type { CallRecord } from '#shared/wire/calls.ts';
import type { PhoneScript } from '#speech/calls/scripted/phone-script.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';

const SPEED = 3;

async function startPhone(phone: PhoneScript = {}) {
  const speech = await startSpeech({ conditions: { phone: { speed: SPEED, ringMs: 100, ...phone } } });
  const form = formOf({ name: 'Agent', kind: 'design', instruct: 'female, young adult' });
  const { id } = (await (await speech.post('/profiles', form)).json()) as { id: string };
  return { speech, voice: id };
}

const order = (voice: string, more = {}) => ({
  to: '+441632960123',
  brief: 'Book a table for two at seven.',
  profile_id: voice,
  max_minutes: 2,
  ...more,
});

async function call(speech: Speech, voice: string, more = {}) {
  const answer = await speech.post('/calls', order(voice, more));
  expect(answer.status).toBe(200);
  return ((await answer.json()) as { call: CallRecord }).call.id;
}

const ended = async (speech: Speech, id: string) => {
  await (await speech.fetch(`/calls/${id}/events`)).text();
  return await speech.json<CallRecord & object>(`/calls/${id}`);
};

const said = ({ transcript = [] }: CallRecord) => transcript.map(({ speaker, text }) => `${speaker}: ${text}`);

test('the agent says what it is, talks to the end of its task, and tells what came of it', async () => {
  const { speech, voice } = await startPhone();
  const record = await ended(speech, await call(speech, voice));
  expect(said(record)).toEqual([
    'agent: Hello, this is an AI assistant calling on someone’s behalf. This call may be recorded.',
    'agent: Good evening. I would like to book a table for two, tonight at seven.',
    'caller: Good evening. At seven we are full, but I have a table at half past seven.',
    'agent: Half past seven is fine, thank you. Please book it.',
    'caller: With pleasure. It is booked. See you tonight.',
    'agent: Thank you very much. Goodbye.',
  ]);
  expect(record).toMatchObject({ status: 'completed', outcome: 'booked', to_masked: '+44 ••• 123' });
});
