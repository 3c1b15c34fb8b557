/*
 * Places calls through the speech service and checks what is said, how each call ends and what its
 * record keeps. Most tests set a scripted phone through the control route, place the order, and
 * read the event stream up to a chosen moment or to its end before they look at the record. Where
 * the agent's words matter, a local server stands in for the language model and picks its answer
 * by what the request contains. The phone script belongs to the service as a whole, so it has to
 * be put in place before the order that is meant to use it.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { AGENT_BUSY } from '#shared/wire/agents.ts';
import type { CallEvent, CallLine, CallRecord } from '#shared/wire/calls.ts';
import type { PhoneScript } from '#speech/control/phone-script.ts';
import { freePort } from '#tests/support/free-port.ts';
import { formOf, type Speech, type SpeechOptions, startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';

const HELLO = 'Hello, this is an AI assistant calling on someone’s behalf. This call may be recorded.';
const OPENING = 'Good evening. I would like to book a table for two, tonight at seven.';
const ANSWER = 'Good evening. At seven we are full, but I have a table at half past seven.';

/** A service on which a scripted phone is called three times as fast as in life, with a voice that may call. */
async function startPhone(options: SpeechOptions = {}) {
  // The options are spread last, so conditions given by a caller replace the scripted phone
  // altogether and aren't merged with it.
  const speech = await startSpeech({ conditions: { phone: { speed: 3, ringMs: 50 } }, ...options });
  const form = formOf({ name: 'Agent', kind: 'design', instruct: 'female, young adult' });
  const { id } = (await (await speech.post('/profiles', form)).json()) as { id: string };
  // Each order puts its own script in place first. The fields in phone win over the quick
  // defaults, more changes the order itself, and others sets conditions beside the phone.
  const call = async (phone: PhoneScript = {}, more = {}, others = {}) => {
    await speech.post('/control', { conditions: { ...others, phone: { speed: 3, ringMs: 50, ...phone } } }, 'PUT');
    const order = { to: '+441632960123', brief: 'Book a table.', profile_id: id, max_minutes: 2, ...more };
    const answer = (await (await speech.post('/calls', order)).json()) as { call: CallRecord };
    return answer.call.id;
  };
  return { speech, voice: id, call };
}

/** Reads a call's events until one of them fits, or the last; gives the record as it is then. */
async function follow(speech: Speech, id: string, fits: (event: CallEvent) => boolean = () => false) {
  const { body } = await speech.fetch(`/calls/${id}/events`);
  let text = '';
  for await (const piece of body!.pipeThrough(new TextDecoderStream())) {
    text += piece;
    const events = text.split('\n\n');
    // What follows the last blank line may be half an event, so it waits for the next chunk.
    // Parsing it now would throw.
    text = events.pop()!;
    const told = events
      .filter((event) => event.startsWith('data: '))
      .map((event) => JSON.parse(event.slice(6)) as CallEvent);
    // Leaving the loop gives up the stream, not the call, which goes on. The record is read
    // afterwards and may therefore already be further along than the event that fitted.
    if (told.some(fits)) break;
  }
  return await speech.json<CallRecord & object>(`/calls/${id}`);
}

const said = ({ transcript = [] }: CallRecord) => transcript.map(({ speaker, text }) => `${speaker}: ${text}`);

test('the agent says what it is, talks to the end of its task, and takes nobody for itself, even with an echo', async () => {
  const { speech, call } = await startPhone();
  // With an echo the agent gets part of its own voice back. If it took that for the other side, a
  // caller line too many or a cut sentence would show in the transcript.
  const record = await follow(speech, await call({ echo: 0.4 }));
  expect(said(record)).toEqual([
    `agent: ${HELLO}`,
    `agent: ${OPENING}`,
    `caller: ${ANSWER}`,
    'agent: Half past seven is fine, thank you. Please book it.',
    'caller: With pleasure. It is booked. See you tonight.',
    'agent: Thank you very much. Goodbye.',
  ]);
  expect(record).toMatchObject({ status: 'completed', outcome: 'booked', to_masked: '+44 ••• 123', takeover: false });
  expect(await speech.json('/calls?limit=1')).toEqual({ calls: [record] });
});

const words = (text: string) => expect.objectContaining({ text }) as CallLine;
const MACHINE = 'A voicemail answered, so nothing is settled yet.';
const TIME_UP = 'The call was answered, but the other person said nothing. The call was cut off: its time was up.';

test('every call ends as what it was', async () => {
  const { speech, call } = await startPhone();
  // Each row holds the phone's script, changes to the order, and the part of the record that must
  // come out.
  const endings: [PhoneScript, object, Partial<CallRecord>][] = [
    [{ goes: 'busy' }, {}, { status: 'busy', outcome: 'not_done', duration_s: 0 }],
    [{ goes: 'no_answer' }, {}, { status: 'no_answer', outcome: 'not_done' }],
    [{ goes: 'fails' }, {}, { status: 'failed', outcome: 'failed', summary: 'The number cannot be reached.' }],
    // One message, and nothing is booked with a machine, whatever the model makes of both.
    [{ goes: 'voicemail' }, {}, { outcome: 'not_done', summary: MACHINE, transcript: [words(HELLO), words(OPENING)] }],
    [{ says: [], hangsUp: true }, {}, { status: 'completed', outcome: 'not_done' }],
    [{ says: [] }, { max_minutes: 0.05 }, { status: 'completed', outcome: 'not_done', summary: TIME_UP }],
  ];
  const calls: string[] = [];
  // The orders go out one after another because they share one script setting; only the following
  // is done at once. Each call has to keep the script it was placed with.
  for (const [phone, more] of endings) calls.push(await call(phone, more));
  const records = await Promise.all(calls.map((id) => follow(speech, id)));
  expect(records).toMatchObject(endings.map(([, , record]) => record));
  for (const { summary, ended_at } of records) expect([summary, ended_at]).not.toContain(null);
  // The last row allows 0.05 minutes, which is 3 seconds. With 0 digits the comparison accepts
  // less than half a second either way.
  expect(records.at(-1)!.duration_s).toBeCloseTo(3, 0);
});

test('the agent stops when somebody interrupts, and only what was heard counts as said', async () => {
  const { speech, call } = await startPhone();
  const record = await follow(speech, await call({ interrupts: true }));
  const [, cut, answer, next] = said(record);
  expect(cut).toMatch(/^agent: Good evening\..* —$/);
  expect(`agent: ${OPENING}`).toContain(cut!.slice(0, -2));
  expect([answer, next]).toEqual([`caller: ${ANSWER}`, 'agent: Half past seven is fine, thank you. Please book it.']);
});

/**
 * A transcript event that isn't final belongs to a line still being spoken. The agent's thinking
 * is therefore caught at the moment when the other side's answer becomes final.
 */
const MOMENTS: Record<string, (event: CallEvent) => boolean> = {
  'it rings': (event) => event.type === 'status' && event.status === 'ringing',
  'the first line is spoken': (event) => event.type === 'transcript' && event.text === HELLO && !event.final,
  'the agent speaks': (event) => event.type === 'transcript' && event.text === OPENING && !event.final,
  'the other one speaks': (event) => event.type === 'transcript' && event.speaker === 'caller' && !event.final,
  'the agent thinks': (event) => event.type === 'transcript' && event.text === ANSWER && event.final,
};

test('a call can be hung up and taken over at every moment', async () => {
  const { speech, call } = await startPhone();
  const order = (id: string, what: string, body: Record<string, unknown> = {}) =>
    speech.post(`/calls/${id}/${what}`, body);
  const own = 'This is Ines herself.';
  const hangUp = async (moment: string) => {
    const id = await call({ ringMs: 1000 });
    await follow(speech, id, MOMENTS[moment]);
    // Whatever else is on its way to the call.
    const speaks = order(id, 'say', { text: own });
    expect((await order(id, 'hangup')).status).toBe(200);
    expect(await speech.json(`/calls/${id}`)).toMatchObject({
      status: moment === 'it rings' ? 'canceled' : 'completed',
    });
    expect([200, 409]).toContain((await speaks).status);
    // Hanging up twice is no error, but an ended call can't be taken over any more.
    expect((await order(id, 'hangup')).status).toBe(200);
    expect((await order(id, 'takeover', { enabled: true })).status).toBe(409);
  };
  const takeOver = async (moment: string) => {
    const id = await call({ ringMs: 1000 });
    const before = said(await follow(speech, id, MOMENTS[moment]));
    expect((await order(id, 'takeover', { enabled: true })).status).toBe(200);
    // A call taken over while it rings has nobody to talk to yet, so the own words wait for the
    // answer. At the later moments the call is already in progress, and the new stream has to tell
    // that status again.
    await follow(speech, id, (event) => event.type === 'status' && event.status === 'in_progress');
    expect((await order(id, 'say', { text: own })).status).toBe(200);
    const record = await follow(
      speech,
      id,
      (event) => event.type === 'transcript' && event.text === own && event.final,
    );
    expect(record.takeover).toBe(true);
    expect(said(record)[0]).toBe(`agent: ${HELLO}`);
    // What the agent was saying is all that it adds.
    const added = said(record).filter((line) => line.startsWith('agent') && !before.includes(line));
    expect(added.at(-1)).toBe(`agent: ${own}`);
    expect(added.length).toBeLessThanOrEqual(2);
    await order(id, 'hangup');
  };
  // All moments of one kind run at the same time. They don't disturb each other's script, since
  // each puts the same one in place.
  for (const work of [hangUp, takeOver]) await Promise.all(Object.keys(MOMENTS).map(work));
});

test('a call without its first line ends, whoever has taken it over, and before anybody picks up if it can', async () => {
  const { speech, call } = await startPhone();
  const reason = 'The speech model is damaged';
  // The load takes a while before it fails, which leaves time to take the call over. With 60
  // seconds of ringing the failure comes before anybody picks up, and the call is 'failed'; with
  // the short default it comes after, and the call is 'completed' with a failed outcome.
  const broken = { loadFailure: reason, loadStageMs: 1000 };
  const fail = async (phone: PhoneScript) => {
    const id = await call({ says: [], ...phone }, {}, broken);
    expect((await speech.post(`/calls/${id}/takeover`, { enabled: true })).status).toBe(200);
    return await follow(speech, id);
  };
  expect(await fail({ ringMs: 60_000 })).toMatchObject({ status: 'failed', outcome: 'failed', summary: `${reason}.` });
  expect(await fail({})).toMatchObject({
    status: 'completed',
    outcome: 'failed',
    summary: `The call could not be finished. ${reason}.`,
    transcript: [],
  });
});

test('a call ends with its order when that is given up before its answer has arrived', async () => {
  const { speech, voice } = await startPhone();
  // At 100 bytes a second the answer is still trickling in when the order is given up, while the
  // long ringing keeps the call from moving on by itself.
  const conditions = { phone: { ringMs: 60_000 }, rules: [{ on: 'POST /calls', bytesPerSecond: 100 }] };
  await speech.post('/control', { conditions }, 'PUT');
  const order = { to: '+441632960123', brief: 'Book a table.', profile_id: voice, max_minutes: 2 };
  const givenUp = new AbortController();
  const answer = speech
    .fetch('/calls', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(order),
      signal: givenUp.signal,
    })
    .then((response) => response.json());
  // The id would come with the answer that never arrives in full, so the call is looked up as the
  // first in the list.
  const status = async () => (await speech.json<{ calls: CallRecord[] }>('/calls')).calls[0]?.status;
  await expect.poll(status).toBe('ringing');
  givenUp.abort();
  await expect(answer).rejects.toThrow();
  await expect.poll(status).toBe('canceled');
});

/**
 * Puts the words into the shape of a chat completion, the form in which the language model's
 * replies are expected.
 */
const spoken = (content: string) => ({ json: { choices: [{ message: { content } }] } });

/** A phone with an agent whose language model answers so. */
async function startWithModel(answer: Parameters<typeof startWayStation>[0]) {
  const model = await startWayStation(answer);
  const phone = await startPhone();
  const provider = '/api/settings/llm-providers/local-server';
  // The address has to be saved before the connect request, which makes the provider usable for
  // the calls that follow.
  await phone.speech.post(provider, { base_url: `${model.url}/v1`, model: 'small' }, 'PUT');
  await phone.speech.post(`${provider}/connect`, {});
  return { ...phone, model };
}

test.each([
  ['doesn’t answer', { status: 503 }],
  ['has no words', spoken('*listens*')],
])('an agent whose model %s apologises in the language of the call', async (_, failure) => {
  const opening = 'Guten Abend. Ich möchte einen Tisch für zwei.';
  const theirs = 'Guten Abend. Wann soll der Tisch bereit sein?';
  // The request carries the conversation so far. The model therefore opens in German as usual and
  // fails only once the other side's line is part of what it is asked.
  const { speech, call } = await startWithModel(({ body }) => (body.includes(theirs) ? failure : spoken(opening)));
  const record = await follow(speech, await call({ says: [theirs] }));
  expect(said(record)).toEqual([
    `agent: ${HELLO}`,
    `agent: ${opening}`,
    `caller: ${theirs}`,
    'agent: Es tut mir leid, ich muss dieses Gespräch beenden. Auf Wiederhören.',
  ]);
  expect(record).toMatchObject({ outcome: 'failed' });
});

test('a slow model’s answer is heard, however often the other side asks meanwhile whether anybody is there', async () => {
  const question = 'When do you want to come?';
  // Tells a request for the agent's next line from other requests that may quote the same
  // conversation.
  const isReply = (body: string) => body.includes('Whatever you write');
  const { speech, call, model } = await startWithModel(async ({ body }) => {
    if (!body.includes(question)) return spoken(OPENING);
    // The reply takes 4.5 seconds, far longer than the other side's patience of 1.2, so both
    // further remarks fall into the wait.
    if (isReply(body)) await wait(4500);
    return spoken('At seven, please. Goodbye. [hang up]');
  });
  const record = await follow(speech, await call({ says: [question, 'Hello?', 'Are you there?'], waitsS: 1.2 }));
  expect(said(record)).toEqual([
    `agent: ${HELLO}`,
    `agent: ${OPENING}`,
    `caller: ${question}`,
    'caller: Hello?',
    'caller: Are you there?',
    'agent: At seven, please. Goodbye.',
  ]);
  const replies = model.passed.filter(({ body }) => isReply(body) && body.includes(question));
  // One request only: neither remark may throw away the answer under way or start a second one.
  expect(replies).toHaveLength(1);
});

test('whoever coughs after a question is answered all the same, and not taken for silent', async () => {
  const question = 'When do you want to come?';
  const heard = [question];
  const { speech, call, model } = await startWithModel(async ({ address, body }) => {
    // One server plays both parts, told apart by the address: transcriptions take the next entry
    // of heard, and the rest is answered as a language model. The single entry is used up by the
    // first recording, so the cough doesn't yield the question again.
    if (!address.endsWith('/transcriptions')) return spoken(body.includes(question) ? 'At seven. [hang up]' : OPENING);
    const text = heard.shift() ?? '';
    // The question isn't understood yet when the cough comes.
    await wait(1500);
    return { json: { text } };
  });
  await speech.post('/api/settings/asr-openai-compat', { base_url: `${model.url}/v1`, model: '' }, 'PUT');
  await speech.post('/engines/select', { family: 'asr', backend_id: 'openai-compat-asr' });
  const record = await follow(speech, await call({ says: [question, 'Ah.'], waitsS: 0.4 }));
  expect(said(record).slice(2)).toEqual([`caller: ${question}`, 'agent: At seven.']);
  // The request body is JSON, so a line break in the prompt appears as a backslash and an n, and
  // the search text is written to match that.
  expect(model.passed.some(({ body }) => body.includes(`${question}\\n[They say nothing.]`))).toBe(false);
});

test('whoever has spoken before the first line was there is answered after it', async () => {
  const wish = 'I want a table at nine.';
  const answer = 'At nine, with pleasure. Goodbye.';
  const { speech, call } = await startWithModel(({ body }) =>
    spoken(body.includes(wish) ? `${answer} [hang up]` : OPENING),
  );
  // The other side speaks without waiting to hear anything, while loading holds back the first
  // line. The agent must then skip its prepared opening and go from the greeting straight to the
  // answer.
  const record = await follow(speech, await call({ says: [wish], hears: 0 }, {}, { loadStageMs: 1500 }));
  expect(said(record).filter((line) => line.startsWith('agent'))).toEqual([`agent: ${HELLO}`, `agent: ${answer}`]);
});

test('while a person has taken over, the agent thinks of no answer that it would give once they hand the call back', async () => {
  const { speech, call, model } = await startWithModel(() => spoken(OPENING));
  const id = await call({ says: [], ringMs: 500 });
  await speech.post(`/calls/${id}/takeover`, { enabled: true });
  // Counted after the takeover and compared once the greeting has been spoken, the point at which
  // the agent would otherwise go on with its own part.
  const asked = model.passed.length;
  await follow(speech, id, (event) => event.type === 'transcript' && event.text === HELLO && event.final);
  expect(model.passed).toHaveLength(asked);
});

test('nobody is phoned before all is set up, and never in a voice that nobody has agreed to', async () => {
  const provider = await startWayStation();
  let isDown = false;
  let busy = 0;
  const model = await startWayStation(() => {
    // Counts down on each request and does nothing at or below 0. Set to 3 later on, it turns away
    // three requests before one gets through.
    if (busy-- > 0) return { status: 429, json: { error: AGENT_BUSY } };
    return isDown ? { status: 503 } : spoken('ready');
  });
  const gateway = String(await freePort());
  const env = { KESTRANE_TELEPHONY_URL: provider.url, KESTRANE_CALLS_PORT: gateway };
  const { speech, voice } = await startPhone({ conditions: {}, env });
  const profiles = await speech.json<{ id: string; kind: string }[]>('/profiles');
  const clone = profiles.find(({ kind }) => kind === 'clone')!.id;
  const put = (path: string, body: Record<string, unknown>) => speech.post(path, body, 'PUT');
  const account = { account_sid: `AC${'0'.repeat(32)}`, auth_token: 'secret' };
  const llm = '/api/settings/llm-providers/local-server';
  const order = { to: '+441632960123', brief: 'Book a table.', profile_id: voice, max_minutes: 2 };
  const refusal = async (more = {}) => {
    const answer = await speech.post('/calls', { ...order, ...more });
    return [answer.status, ((await answer.json()) as { detail: string }).detail];
  };
  // Nothing is set up at this point, yet these orders get 422 or 403 and not 409: the order itself
  // is judged before the readiness of the service.
  for (const [status, more] of [
    [422, { to: '01632 960123' }],
    [422, { brief: ' ' }],
    [422, { max_minutes: 0 }],
    [422, { profile_id: 'gone' }],
    [403, { profile_id: clone }],
  ] as const)
    expect((await refusal(more))[0]).toBe(status);

  const config = '/api/integrations/twilio/config';
  // The order of the rows matters. Each refusal names the first thing that is lacking, and
  // providing it brings up the next one, so a step moved elsewhere would meet another message.
  for (const [lacking, provide] of [
    [/Twilio account/, () => put(config, account)],
    [/tunnel/, () => put(config, { public_base_url: 'https://calls.example', greeting: 'Hello' })],
    [/Turn on calls/, () => put(config, { enabled: true })],
    [/number to call from/, () => put('/calls/settings', { from_number: '+441632960100' })],
    [/language model/, () => put(llm, { base_url: `${model.url}/v1`, model: 'small' })],
  ] as const) {
    expect(await refusal()).toEqual([409, expect.stringMatching(lacking)]);
    expect((await provide()).status).toBe(200);
  }
  expect(await refusal()).toEqual([409, 'Calls are not set up yet. No language model is connected']);
  await speech.post(`${llm}/connect`, {});
  expect(await speech.json('/calls/readiness')).toHaveLength(6);
  // Being connected once isn't enough: the model is asked again for each order, so one that has
  // gone down since then still stops the call.
  isDown = true;
  expect(await refusal()).toEqual([409, 'The language model has failed']);
  isDown = false;
  // None of the refusals above may have reached the telephone provider or left a call in the list.
  expect(provider.passed).toEqual([]);
  expect(await speech.json('/calls')).toEqual({ calls: [] });
  // An agent program that is at other work for a moment is waited for.
  busy = 3;
  expect((await speech.post('/calls', order)).status).toBe(200);
  // The order is answered before the provider has necessarily been reached, hence the polling.
  await expect.poll(() => provider.passed.length).toBe(1);
});

test.each(['SIGKILL', 'SIGTERM'] as const)(
  'a call that the service has left by %s ends as what it was',
  async (end) => {
    const { speech, call } = await startPhone();
    const dataDir = speech.dataDir;
    const talking = await call();
    await follow(speech, talking, MOMENTS['the agent speaks']);
    // Placed second, so it comes first in the list below. The service ends with one call in
    // conversation and one that nobody has answered, and the two must be closed differently after
    // the restart.
    const ringing = await call({ ringMs: 60_000 });
    await follow(speech, ringing, MOMENTS['it rings']);
    speech.process.kill(end);
    await speech.ended;
    const next = await startSpeech({ dataDir });
    expect(await next.json('/calls')).toMatchObject({
      calls: [
        { id: ringing, status: 'canceled', outcome: 'not_done', ended_at: expect.any(Number) as number },
        {
          id: talking,
          status: 'failed',
          outcome: 'failed',
          summary: 'The call was cut off: the speech backend ended.',
          // The one that ends by itself may also note what was just being said.
          transcript: expect.arrayContaining([words(HELLO)]) as CallLine[],
        },
      ],
    });
  },
);
