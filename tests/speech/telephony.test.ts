/*
 * Tests calls from end to end: a simulated telephone network signs requests and plays the caller,
 * while a real speech backend checks them, speaks the greeting and keeps a tally of outcomes.
 * `connected` starts the network first, because the backend gets its environment from it. Settings
 * go in through the config route, and their effect is read from the state route, the sound heard
 * on the phone or the recorded outcomes.
 */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type AddressInfo } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import WebSocket from 'ws';
import type { TwilioConfig, TwilioState } from '#shared/wire/telephony.ts';
import { fromMuLaw, toMuLaw } from '#speech/telephony/mu-law.ts';
import { signForm } from '#speech/telephony/signature.ts';
import { freePort } from '#tests/support/free-port.ts';
import { type NetworkOptions, TelephoneNetwork } from '#tests/support/outside/telephony.ts';
import { rehearse } from '#tests/support/rehearse.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';

const STATE = '/api/integrations/twilio/state';
const CONFIG = '/api/integrations/twilio/config';
const TEST = '/api/integrations/twilio/test';
const GREETING = 'Thank you for calling. We will call you back.';

const configure = (speech: Speech, config: TwilioConfig) => speech.post(CONFIG, config, 'PUT');

/**
 * `options` come last, so a test can replace the free gateway port with one that is in use. Calls
 * stay off until `turnOn` is called, which lets a test choose a voice beforehand.
 */
async function connected(options: Partial<NetworkOptions> = {}) {
  const network = await TelephoneNetwork.start({ gateway: await freePort(), ...options });
  onTestFinished(() => network.close());
  const speech = await startSpeech({ env: network.env });
  const account = { account_sid: network.account, auth_token: network.token, public_base_url: network.tunnel };
  const turnOn = () => configure(speech, { ...account, greeting: GREETING, enabled: true });
  return { network, speech, account, turnOn, state: () => speech.json<TwilioState>(STATE) };
}

const outcomes = ({ calls }: TwilioState) => calls.recent.map(({ outcome }) => outcome);

test('sound and signatures are as the provider has them', () => {
  // Object keys become strings, hence the `Number` below. Samples of opposite sign differ only in
  // the top bit of the code: 1000 gives 0xce and -1000 gives 0x4e.
  const codes = { 0: 0xff, 8: 0xfe, [-8]: 0x7e, 1000: 0xce, [-1000]: 0x4e, 32767: 0x80, [-32768]: 0x00 };
  for (const [sample, code] of Object.entries(codes))
    expect(toMuLaw(Int16Array.of(Number(sample)))).toEqual(Uint8Array.of(code));
  // Decoding and encoding must return all 256 codes, except that 0x7f comes back as 0xff.
  const every = Uint8Array.from({ length: 256 }, (_, code) => code);
  // Two codes stand for silence.
  expect(toMuLaw(fromMuLaw(every))).toEqual(every.with(0x7f, 0xff));

  // The example that the provider gives to those who build this.
  const form = new URLSearchParams({
    To: '+18005551212',
    From: '+12349013030',
    Digits: '1234',
    Caller: '+12349013030',
    CallSid: 'CA1234567890ABCDE',
  });
  expect(signForm('https://mycompany.com/myapp.php?foo=1&bar=2', form, '12345')).toBe('0/KCTR6DLpKmkAf8muzZqo1nDgQ=');
});

test('somebody who calls hears the greeting in the chosen voice as it was heard beforehand, and the call ends', async () => {
  const { network, speech, turnOn, state } = await connected({ speed: 4 });
  const design = formOf({ name: 'Nora', kind: 'design', instruct: 'female, high pitch', seed: '4' });
  const { id: voice_id } = (await (await speech.post('/profiles', design)).json()) as { id: string };
  const expected = await rehearse(speech, { text: GREETING, voice_id, engine: '' });
  // The same text without the chosen voice. Without this contrast, the test would also pass if the
  // choice had no effect on the sound.
  const usual = await rehearse(speech, { text: GREETING, voice_id: '', engine: '' });
  await configure(speech, { voice_id });
  await turnOn();
  const phone = await network.phone();
  await phone.over;
  expect(phone.heard).toEqual(expected);
  expect(phone.heard).not.toEqual(usual);
  await expect.poll(async () => outcomes(await state())).toEqual(['completed']);
});

test('what cannot work is refused with the reason, and changes nothing', async () => {
  // Port 0 picks a free port, and this server then holds it for the whole test. The backend can't
  // listen there, which is how the last refusal, `listener_failed`, comes about.
  const taken = createServer().listen(0, '127.0.0.1');
  await once(taken, 'listening');
  onTestFinished(() => void taken.close());
  const { speech, account, state } = await connected({ gateway: (taken.address() as AddressInfo).port });
  // Without a language model the agent answers nobody, and callers hear the greeting.
  await speech.post('/calls/settings', { inbound_mode: 'agent' }, 'PUT');
  const before = await state();
  expect(before).toMatchObject({
    enabled: false,
    missing: ['account_sid', 'auth_token', 'public_base_url', 'greeting'],
  });

  // Each config is refused for one reason. Where the account SID is sent along, `slice(1)` takes
  // it off the missing list and leaves the token, the address and the greeting.
  const refusals: [TwilioConfig, object | string][] = [
    [{ account_sid: 'AC12' }, { code: 'invalid_account_sid' }],
    [{ public_base_url: 'http://calls.example' }, { code: 'invalid_public_url' }],
    [{ public_base_url: 'https://calls.example/voice' }, { code: 'invalid_public_url' }],
    [{ engine: 'gone' }, 'There is no engine “gone”'],
    [{ greeting: 'a'.repeat(before.limits.max_greeting_chars + 1) }, { code: 'greeting_too_long' }],
    [
      { enabled: true, account_sid: account.account_sid },
      { code: 'incomplete', missing: before.missing.slice(1) },
    ],
    [{ ...account, enabled: true }, { code: 'missing_greeting' }],
    [{ ...account, greeting: GREETING, enabled: true }, { code: 'listener_failed' }],
  ];
  for (const [config, detail] of refusals) {
    const answer = await configure(speech, config);
    expect([answer.status >= 400 && answer.status < 500, await answer.json()]).toEqual([true, { detail }]);
  }
  const silent = await speech.post(TEST, { text: ' ', voice_id: '', engine: '' });
  expect(await silent.json()).toEqual({ detail: { code: 'missing_greeting' } });
  // The last refused config was complete and failed only at listening, so this also shows that its
  // account and greeting weren't kept.
  expect(await state()).toEqual(before);
});

test('the token is kept and never told, and only an empty one removes it', async () => {
  const { network, speech, account, turnOn, state } = await connected();
  await turnOn();
  // Leaves the token out, which must not remove it, and puts spaces around the SID, which must be
  // trimmed.
  await configure(speech, { account_sid: ` ${account.account_sid} ` });
  expect(await state()).toMatchObject({ has_auth_token: true, account_sid: account.account_sid, enabled: true });
  // A request signed with the wrong token, so that the logs searched below include a failed
  // signature check.
  await network.send('/voice', { CallSid: 'CA1', From: '+15550100177' }, 'guessed');
  const places = ['/openapi.json', STATE, '/system/info', '/system/logs'];
  const told = await Promise.all(places.map(async (path) => (await speech.fetch(path)).text()));
  const log = await readFile(join(speech.dataDir, 'kestrane.log'), 'utf8');
  expect([...told, log, speech.output()].filter((text) => text.includes(network.token))).toEqual([]);

  // While calls stay on, the token can't be removed; together with `enabled: false` it can, and
  // the listener stops.
  expect(await (await configure(speech, { auth_token: '' })).json()).toMatchObject({ detail: { code: 'incomplete' } });
  await configure(speech, { auth_token: '', enabled: false });
  expect(await state()).toMatchObject({ has_auth_token: false, enabled: false, listener: { running: false } });
});

test('nobody but the provider reaches a call, and each request counts once', async () => {
  const { network, turnOn, state } = await connected({ speed: 8 });
  await turnOn();
  const call = { CallSid: 'CA1', From: '+15550100177' };
  expect((await network.send('/voice', call, 'guessed')).status).toBe(403);
  expect((await network.send('/voice', call, '')).status).toBe(403);
  // Two identical, correctly signed requests at once: one gets through and the other counts as a
  // repeat. Either may win, hence the sets.
  const [first, second] = await Promise.all([network.send('/voice', call), network.send('/voice', call)]);
  expect(new Set([first.status, second.status])).toEqual(new Set([200, 403]));
  const orders = await (first.ok ? first : second).text();

  // Takes the stream address out of the answer and points it at the local gateway. `slice(5)` cuts
  // "https" off the tunnel address, so that "wss" can be put in its place.
  const address = /wss:[^"]+/
    .exec(orders)![0]
    .replace(`wss${network.tunnel.slice(5)}`, `ws://127.0.0.1:${network.gateway}`);
  const opens = (url: string) =>
    new Promise<boolean>((resolve) => {
      const socket = new WebSocket(url);
      socket
        .on('error', () => resolve(false))
        .on('open', () => {
          // An empty object, broken JSON and a payload that isn't text: the backend has to outlive
          // all three, as it is still asked for its state afterwards.
          for (const message of ['{}', '[', '{"event":"media","media":{"payload":5}}']) socket.send(message);
          socket.close();
          resolve(true);
        });
    });
  // One wrong character is refused and doesn't use up the real address, which then opens once and
  // not a second time.
  expect(await opens(address.replace(/.$/, '~'))).toBe(false);
  expect(await opens(address)).toBe(true);
  expect(await opens(address)).toBe(false);
  // Three bad signatures are the two wrong tokens and the repeat, two bad streams are the altered
  // and the reused address, and the error is the call whose stream closed early. Sorted, since
  // only the tally matters.
  await expect
    .poll(async () => outcomes(await state()).toSorted())
    .toEqual([
      'error',
      'rejected_signature',
      'rejected_signature',
      'rejected_signature',
      'rejected_stream',
      'rejected_stream',
    ]);
});
