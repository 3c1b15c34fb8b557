/*
 * Runs whole phone calls through a service in its own process, with a TelephoneNetwork as the
 * provider and a scripted way station as the language model. prepare connects the three; a test
 * then turns calls on, orders a call or lets somebody ring, and compares the call records with
 * what the phones and the model got. Records may settle after the phone is over, so many checks
 * poll.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { CallReadinessItem, CallRecord } from '#shared/wire/calls.ts';
import type { SystemNotes } from '#shared/wire/system-info.ts';
import type { TwilioState } from '#shared/wire/telephony.ts';
import { LINE_RATE } from '#speech/sound/rates.ts';
import { freePort } from '#tests/support/free-port.ts';
import { sayIntoPhone } from '#tests/support/outside/say-into-phone.ts';
import { type Manner, numberOf, TelephoneNetwork } from '#tests/support/outside/telephony.ts';
import { rehearse } from '#tests/support/rehearse.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';

const LINES = ['At seven we are full, but there is a table at half past seven.', 'It is booked. See you tonight.'];
/**
 * Replies and LINES take turns, and the agent has the first and the last word: three replies to
 * two lines. '[hang up]' is an instruction and doesn't show up in the transcript.
 */
const REPLIES = [
  'Good evening. I would like a table for two, tonight at seven.',
  'Half past seven is fine. Please book it.',
  'Thank you very much. Goodbye. [hang up]',
];

async function prepare(ringMs = 50) {
  // Filled only after the network has started: the service needs the network's env, and the lines
  // are spoken with the help of the service. The network therefore gets a function that looks the
  // array up later.
  const says: Int16Array[] = [];
  const gateway = await freePort();
  const network = await TelephoneNetwork.start({ gateway, says: () => says, hears: 2, speed: 3, ringMs });
  onTestFinished(() => network.close());
  const speech = await startSpeech({ env: network.env });
  for (const line of LINES) says.push(await sayIntoPhone(speech.url, line));
  // Counts on through all calls of one prepare, so only the first conversation gets the replies
  // from the start; after the third the index yields undefined.
  let turn = 0;
  const state = { isModelDown: false };
  const model = await startWayStation(({ address, body }) => {
    // Comes before the list of models, so that a model that is down fails for every request and
    // not just for conversations.
    if (state.isModelDown) return { status: 503 };
    if (address === '/v1/models') return { json: { data: [{ id: 'small' }] } };
    // A turn in a conversation is recognised by this phrase of its prompt. Anything else gets the
    // verdict, whose first line is the outcome that the record shows. If the wording of the prompt
    // changes, the phrase has to follow, or the agent would say the verdict.
    const content = body.includes('You are the AI assistant of a client') ? REPLIES[turn++] : 'booked\nIt is booked.';
    return { json: { choices: [{ message: { content } }] } };
  });
  const provider = '/api/settings/llm-providers/local-server';
  await speech.post(provider, { base_url: `${model.url}/v1`, model: 'small' }, 'PUT');
  await speech.post(`${provider}/connect`, {});
  const design = formOf({ name: 'Agent', kind: 'design', instruct: 'female, young adult' });
  const { id: profile_id } = (await (await speech.post('/profiles', design)).json()) as { id: string };
  // Hands back the raw response, because a refusal is one of the expected answers. The number that
  // is dialled decides how the called phone behaves.
  const order = async (manner: Manner) =>
    await speech.post('/calls', { to: numberOf(manner), brief: 'Book a table.', profile_id, max_minutes: 2 });
  return { network, speech, order, profile_id, asked: model.passed, state };
}

test('an agent talks with people through the provider, once calls are on, and answers who calls if it is to', async () => {
  const { network, speech, order, profile_id, asked } = await prepare();
  // Refused with 409 before anything is configured, and the empty list of orders shows that the
  // provider was never asked.
  const refused = await order('answers');
  expect([refused.status, network.orders]).toEqual([409, []]);

  const { account: account_sid, token: auth_token, tunnel: public_base_url } = network;
  await speech.post(
    '/calls/settings',
    { from_number: '+15550100100', inbound_mode: 'agent', user_name: 'Ines' },
    'PUT',
  );
  const engine = 'voxcpm2';
  // Where an agent answers nobody needs a greeting.
  const config = { account_sid, auth_token, public_base_url, voice_id: profile_id, engine, enabled: true };
  expect((await speech.post('/api/integrations/twilio/config', config, 'PUT')).status).toBe(200);
  // No greeting has been stored, so the mode that needs one is refused. The mode stays 'agent',
  // which the incoming call further down relies on.
  expect((await speech.post('/calls/settings', { inbound_mode: 'greeting' }, 'PUT')).status).toBe(409);
  const answer = await order('answers');
  const { call } = (await answer.json()) as { call: CallRecord };
  // The text is complete only when the service closes the stream of events, which makes this the
  // wait for the end of the call. Without it the record could be read half finished.
  await (await speech.fetch(`/calls/${call.id}/events`)).text();
  const record = await speech.json<CallRecord & object>(`/calls/${call.id}`);
  // The first entry isn't one of the scripted replies and is left out. The other five have to
  // alternate in exactly this order.
  expect(record.transcript?.slice(1).map(({ speaker, text }) => `${speaker}: ${text}`)).toEqual([
    `agent: ${REPLIES[0]}`,
    `caller: ${LINES[0]}`,
    `agent: ${REPLIES[1]}`,
    `caller: ${LINES[1]}`,
    'agent: Thank you very much. Goodbye.',
  ]);
  expect(record).toMatchObject({ status: 'completed', outcome: 'booked' });
  expect(network.phones.map(({ isOver }) => isOver)).toEqual([true]);
  // Nobody can book a table for tomorrow under a name who knows neither.
  const today = new Date(Number(record.created_at) * 1000).toLocaleDateString('en-GB', { dateStyle: 'full' });
  // Picks the requests that carry the brief. More than three are expected: one for each reply and
  // at least one besides.
  const told = asked.filter(({ body }) => body.includes('Book a table.'));
  expect(told.length).toBeGreaterThan(REPLIES.length);
  for (const { body } of told) expect([body.includes(today), body.includes('name is Ines')]).toEqual([true, true]);

  // A newer profile makes sure that the incoming call speaks with the configured voice and not
  // simply with the latest one.
  await speech.post('/profiles', formOf({ name: 'Newer', kind: 'design', instruct: 'male, elderly' }));
  const phone = await network.phone('+15550100177', 'hangs up');
  await phone.over;
  const text = 'Hello, you have reached the AI assistant of Ines. This call is written down.';
  // Half a second of samples is enough to tell the voice and the words. The caller hangs up early,
  // so the whole announcement can't be compared.
  const begins = (sound: number[]) => sound.slice(0, LINE_RATE / 2);
  expect(begins(phone.heard)).toEqual(begins(await rehearse(speech, { text, voice_id: profile_id, engine })));
  // The newest call comes first in the list. Its only entry ends in a dash because the caller left
  // in the middle of the announcement.
  await expect
    .poll(async () => (await speech.json<{ calls: CallRecord[] }>('/calls')).calls[0])
    .toMatchObject({
      direction: 'inbound',
      profile_id,
      to_masked: '+15 ••• 177',
      status: 'completed',
      transcript: [{ speaker: 'agent', text: expect.stringMatching(/^Hello, .+ —$/) as string }],
    });
  const callers = async () => (await speech.json<TwilioState>('/api/integrations/twilio/state')).calls.recent;
  await expect.poll(callers).toMatchObject([{ call: '+15 ••• 177', outcome: 'caller_hung_up' }]);

  await order('answers');
  // Turning calls off has to end the one just ordered too, and its summary has to say why.
  await speech.post('/api/integrations/twilio/config', { enabled: false }, 'PUT');
  await expect
    .poll(async () => (await speech.json<{ calls: CallRecord[] }>('/calls')).calls[0])
    .toMatchObject({
      // Somebody may have picked up already.
      status: expect.stringMatching(/^(canceled|completed)$/) as string,
      summary: expect.stringContaining('The call was cut off: calls were turned off.') as string,
    });
});

test('while the language model is down callers hear the greeting, in the language of the task, and people are told', async () => {
  const { network, speech, profile_id, state } = await prepare();
  const { account: account_sid, token: auth_token, tunnel: public_base_url } = network;
  const greeting = 'Die Praxis ist geschlossen. In Notfällen wählen Sie bitte die 112.';
  // The greeting is stored although an agent answers: it is what callers get when the agent can't
  // speak.
  const config = { account_sid, auth_token, public_base_url, voice_id: profile_id, greeting, enabled: true };
  await speech.post('/api/integrations/twilio/config', config, 'PUT');
  const inbound_brief = 'Nimm eine Nachricht auf und frage, worum es geht.';
  await speech.post('/calls/settings', { inbound_mode: 'agent', inbound_brief, user_name: 'Praxis Weber' }, 'PUT');
  const model = async () => (await speech.json<CallReadinessItem[]>('/calls/readiness')).find(({ id }) => id === 'llm');
  const notes = async () => (await speech.json<SystemNotes>('/system/notifications')).notifications;
  expect(await model()).toEqual({ id: 'llm', ok: true });

  // Set after the first look at readiness, so that the incoming call is what runs into the
  // failure.
  state.isModelDown = true;
  await (
    await network.phone()
  ).over;
  const newest = async () => (await speech.json<{ calls: CallRecord[] }>('/calls')).calls[0];
  // Exactly two entries are allowed: the announcement in German, like the brief, and then the
  // greeting in place of a conversation.
  await expect.poll(newest).toMatchObject({
    outcome: 'failed',
    transcript: [
      {
        text: 'Praxis Weber. Guten Tag, Sie sprechen mit einem KI-Assistenten. Dieses Gespräch wird mitgeschrieben.',
      },
      { text: greeting },
    ],
  });
  expect(await model()).toEqual({ id: 'llm', ok: false, detail: 'The language model has failed' });
  expect(await notes()).toContainEqual(expect.objectContaining({ title: 'An incoming call failed' }));

  state.isModelDown = false;
  // The provider is tried again here before readiness is asked, and the entry loses its detail
  // along with the failure.
  await speech.post('/api/settings/llm-providers/local-server/test', {});
  expect(await model()).toEqual({ id: 'llm', ok: true });
});

test.each(['SIGTERM', 'SIGKILL'] as const)(
  'a phone stops ringing when %s ends the service, at the next start at the latest, also where the provider has to be asked twice',
  async (end) => {
    // A minute of ringing, so that the phone can't stop by itself before the service is killed.
    const { network, speech, order, profile_id } = await prepare(60_000);
    const { account: account_sid, token: auth_token, tunnel: public_base_url } = network;
    await speech.post('/calls/settings', { from_number: '+15550100100', inbound_mode: 'agent' }, 'PUT');
    const config = { account_sid, auth_token, public_base_url, voice_id: profile_id, enabled: true };
    await speech.post('/api/integrations/twilio/config', config, 'PUT');
    await order('answers');
    // The file may not exist yet; an empty text lets the poll go on instead of failing.
    const noted = () => readFile(join(speech.dataDir, 'calls/ordered.json'), 'utf8').catch(() => '');
    // The service may be killed only once the call is on disk, as the next start knows of it from
    // there alone.
    await expect.poll(noted).toContain('CA');
    // Set after the order has gone through, so the one failure hits the hanging up, which then has
    // to be repeated.
    network.failures = 1;
    speech.process.kill(end);
    await speech.ended;
    const isOver = () => network.phones.map((phone) => phone.isOver);
    // SIGTERM leaves the service time to hang up before it exits. SIGKILL can't be caught, so that
    // phone still rings.
    expect(isOver()).toEqual([end === 'SIGTERM']);
    // The same data directory brings back the noted call, and the same env leads to the network
    // where it rings. Once the phone is over, the note has to be emptied as well.
    await startSpeech({ dataDir: speech.dataDir, env: network.env });
    await expect.poll(isOver).toEqual([true]);
    await expect.poll(noted).toBe('[]');
  },
);
