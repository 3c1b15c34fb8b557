/*
 * Exercises Telephony within the test's own process against a TelephoneNetwork, without a speech
 * service. connect builds both, turnOn stores the account, and dial returns a leg at once, whose
 * states tell what becomes of the call. follow gathers these states up to the last one and lets a
 * test react to them on the way. What the leg reports is then compared with the phones and orders
 * on the side of the network.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { isLast, type Leg, type LegState } from '#speech/calls/line.ts';
import { Environment } from '#speech/outside/environment.ts';
import { Secrets } from '#speech/outside/secrets.ts';
import { Journal } from '#speech/state/journal.ts';
import { Preferences } from '#speech/state/preferences.ts';
import { Telephony } from '#speech/telephony/telephony.ts';
import { freePort } from '#tests/support/free-port.ts';
import { type Manner, type NetworkOptions, numberOf, TelephoneNetwork } from '#tests/support/outside/telephony.ts';

const RATE = 8000;
/**
 * Samples at RATE per second, so tone(0.5) has 4000 of them. The peak of 8000 stays well within 16
 * bits.
 */
const tone = (seconds: number) =>
  Int16Array.from({ length: seconds * RATE }, (_, i) => 8000 * Math.sin((i * 2 * Math.PI * 440) / RATE));

async function connect(options: Partial<NetworkOptions> = {}) {
  const network = await TelephoneNetwork.start({ gateway: await freePort(), ...options });
  const dataDir = await mkdtemp(join(tmpdir(), 'ondrelle-line-'));
  const journal = new Journal(dataDir);
  const secrets = new Secrets(dataDir, journal);
  const preferences = new Preferences(dataDir);
  const telephony = new Telephony({
    address: network.env['KESTRANE_TELEPHONY_URL']!,
    port: network.gateway,
    dataDir,
    preferences,
    secrets,
    environment: new Environment(secrets, preferences, journal),
    journal,
  });
  // The telephony stops first, while the network can still answer it and its directory still
  // exists.
  onTestFinished(async () => {
    await telephony.stop();
    network.close();
    await rm(dataDir, { recursive: true, force: true });
  });
  // Another token can be passed to see how a refused account is told.
  const turnOn = (auth_token = network.token) =>
    telephony.configure({
      account_sid: network.account,
      auth_token,
      public_base_url: network.tunnel,
      greeting: 'Hello',
      enabled: true,
    });
  // Without a signal of its own a call gets one that never aborts.
  const dial = (to: string, signal = new AbortController().signal) =>
    telephony.dial({ to, from: '+15550100100', maxSeconds: 60 }, signal);
  return { network, telephony, turnOn, dial };
}

/** All that a leg tells until it is over. */
function follow(leg: Leg, act: (state: LegState) => void = () => {}) {
  // A state is recorded before act sees it, so act may hang up or abort at once without a gap in
  // the list. The promise never resolves for a leg that reaches no last state.
  const states: LegState[] = [];
  return new Promise<LegState[]>((resolve) => {
    leg.watch((state) => {
      states.push(state);
      act(state);
      if (isLast(state)) resolve(states);
    });
  });
}

const names = (states: readonly LegState[]) => states.map(({ name }) => name).join(' ');

test.each<[Manner, string]>([
  ['busy', 'ringing busy'],
  ['no-answer', 'ringing no_answer'],
  ['failed', 'ringing failed'],
  ['answers', 'ringing answered ended'],
  ['voicemail', 'ringing answered ended'],
  ['hangs up', 'ringing answered ended'],
  ['breaks off', 'ringing answered failed'],
])('a call to somebody with the manner "%s" goes: %s', async (manner, expected) => {
  const { network, turnOn, dial } = await connect({ speed: 4 });
  await turnOn();
  const leg = dial(numberOf(manner));
  // The leg hangs up only if all 1.5 seconds were heard. When the other side leaves during the
  // tone, the end has to come from there, as 'ended' or 'failed'.
  const states = await follow(leg, ({ name }) => {
    if (name === 'answered') void leg.speak(tone(1.5)).then(({ heardSeconds }) => heardSeconds === 1.5 && leg.hangUp());
  });
  expect(names(states)).toBe(expected);
  // The second state is 'answered' for whoever picks up. The empty object matches anything, so who
  // answered is checked only for a person and for voicemail.
  expect(states[1]).toMatchObject(
    manner === 'voicemail' ? { by: 'voicemail' } : manner === 'answers' ? { by: 'person' } : {},
  );
  await network.phones[0]!.over;
});

test('both sides hear each other, and what is cut off was heard in part', async () => {
  const said = tone(0.5);
  const { network, turnOn, dial } = await connect({ says: () => [said] });
  await turnOn();
  const leg = dial(numberOf('answers'));
  // Begins before the wait for the answer, so the list includes the ringing. A leg can have
  // several watchers.
  const over = follow(leg);
  await new Promise<void>((resolve) => leg.watch(({ name }) => name === 'answered' && resolve()));
  expect(await leg.speak(tone(0.4))).toEqual({ heardSeconds: 0.4 });

  let loud = 0;
  for await (const piece of leg.sound) {
    // About 92 percent of a sine with a peak of 8000 lies above 1000, some 3680 of the 4000
    // samples said. Half of 4000 is thus reached with room to spare, while silence counts for
    // nothing.
    loud += piece.filter((sample) => Math.abs(sample) > 1000).length;
    if (loud > said.length / 2) break;
  }
  // The second tone waits behind the first. Hushing after half a second cuts the first short and
  // drops the second, which therefore reports 0 seconds. The bounds of 0.3 and 2 leave room for
  // delays.
  const cutOff = [leg.speak(tone(5)), leg.speak(tone(1))];
  setTimeout(() => leg.hush(), 500);
  const [first, second] = await Promise.all(cutOff);
  expect(first!.heardSeconds).toBeGreaterThan(0.3);
  expect(first!.heardSeconds).toBeLessThan(2);
  expect(second).toEqual({ heardSeconds: 0 });
  leg.hangUp();
  expect(names(await over)).toBe('ringing answered ended');
  // Three seconds are 24000 samples; the tone of 5 seconds alone would have brought 40000. The
  // phone itself thus shows that the rest was thrown away.
  expect(network.phones[0]!.heard.length).toBeLessThan(3 * RATE);
});

test('whoever answers a caller hears once that the call has begun', async () => {
  const { network, telephony, turnOn } = await connect({ speed: 4 });
  await turnOn();
  const states = new Promise<LegState[]>((resolve) => {
    // The handler has to be in place before the network rings.
    telephony.answerWith((leg) => {
      void follow(leg).then(resolve);
      void leg.speak(tone(2));
      return true;
    });
  });
  await network.phone('+15550100177', 'hangs up');
  // An incoming call has no 'ringing', and 'answered' may appear only once.
  expect(names(await states)).toBe('answered ended');
});

test('hanging up ends the call at every moment, and whoever is called is left alone', async () => {
  // Ringing for a minute keeps anybody from answering before the calls are ended.
  const { network, telephony, turnOn, dial } = await connect({ ringMs: 60_000 });
  await turnOn();
  // Before the provider has answered, and while it rings.
  const early = dial(numberOf('answers'));
  early.hangUp();
  const leaving = new AbortController();
  const ringing = dial(numberOf('answers'), leaving.signal);
  // Aborting the signal given to dial has to end the call just as hangUp does.
  const states = follow(ringing, ({ name }) => name === 'ringing' && leaving.abort());
  // The early call may or may not have rung before it ended, so only its last state is fixed.
  expect(names(await follow(early))).toMatch(/ended$/);
  expect(names(await states)).toBe('ringing ended');
  await Promise.all(network.phones.map(({ over }) => over));
  // Both orders did reach a phone, the early one too, and neither call may remain active.
  expect([network.phones.length, telephony.describe().calls.active]).toEqual([2, 0]);
});

test('hanging up reaches the phone through a provider that fails, or hasn’t answered the order yet', async () => {
  const { network, turnOn, dial } = await connect({ ringMs: 60_000 });
  await turnOn();
  // Both hindrances are set after turnOn, so that they meet the call and not the configuration.
  network.isMute = true;
  network.failures = 1;
  const leg = dial(numberOf('answers'));
  expect(names(await follow(leg, ({ name }) => name === 'ringing' && leg.hangUp()))).toBe('ringing ended');
  // Checked without waiting: by the time the leg says 'ended', the phone must have stopped
  // ringing.
  expect(network.phones.map(({ isOver }) => isOver)).toEqual([true]);
});

test('a call is ended before anybody answers when the tunnel leads nowhere', async () => {
  const { network, turnOn, dial } = await connect();
  await turnOn();
  // The tunnel goes down only after the configuration has been accepted.
  network.isTunnelUp = false;
  // Only these two functions are faked; the traffic between the telephony and the network goes on
  // in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const states = follow(dial(numberOf('answers')));
  // The clock may move only once the order has arrived, or the 15 seconds could pass before the
  // wait for the tunnel begins.
  await expect.poll(() => network.orders).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(15_000);
  // The list has a single state, so the leg fails without ever having reported 'ringing'.
  expect(await states).toMatchObject([{ name: 'failed', reason: expect.stringContaining('tunnel') as string }]);
  expect(network.phones.map(({ isOver }) => isOver)).toEqual([true]);
});

test('nobody is rung before calls are turned on, and a refusal is told without the number', async () => {
  const { network, telephony, turnOn, dial } = await connect();
  expect(telephony.lacks().map(({ id }) => id)).toEqual(['credentials', 'tunnel']);
  expect(names(await follow(dial(numberOf('answers'))))).toBe('failed');
  await turnOn('0'.repeat(32));
  expect(await follow(dial(numberOf('answers')))).toEqual([
    { name: 'failed', reason: 'The phone provider does not accept the Account SID with this Auth Token' },
  ]);
  // The tunnel is stored by now, so the refused credentials are all that is lacking until turnOn
  // stores accepted ones.
  expect(telephony.lacks().map(({ id }) => id)).toEqual(['credentials']);
  expect(telephony.describe().account_refused).toBe(true);
  await turnOn();
  expect(telephony.lacks()).toEqual([]);
  const [refused] = await follow(dial('+4930123456'));
  expect(refused).toMatchObject({
    name: 'failed',
    reason: expect.stringContaining('is not a valid phone number') as string,
  });
  // Searched for without the plus sign, so that the bare digits would be noticed too.
  expect(JSON.stringify(refused)).not.toContain('4930123456');
  // Three calls were dialled, and none of them became an order.
  expect(network.orders).toEqual([]);
});
