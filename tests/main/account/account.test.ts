/*
 * Runs the account services against a small cloud server that is started for each test. A
 * hand-made host stands in for the application: the services register their handlers with it, and
 * the tests call these as a window would, while a fake browser answers the sign-in page. What
 * lasts between runs lies in one temporary folder, so starting again on it plays a restart. States
 * come back in two ways, as answers to calls and as messages pushed to the page, and what happens
 * in the background has to be polled for.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountServices } from '#main/account/services.ts';
import type { BackendLink } from '#main/backend/backend-link.ts';
import { managedBackendSpawnOptions } from '#main/backend/environment.ts';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import type { Host } from '#main/life/host.ts';
import type { AccountState } from '#shared/wire/account.ts';
import type { Caller } from '#shell/port.ts';
import { Cloud } from '#tests/support/outside/cloud.ts';

const caller = {} as Caller;
let cloud: Cloud;
let folder: string;
/**
 * Filled by each start, so that a test that fails halfway still has its services stopped.
 */
const stops: (() => unknown)[] = [];
beforeEach(async () => {
  cloud = await Cloud.start();
  folder = mkdtempSync(join(tmpdir(), 'account-'));
  for (const [name, value] of Object.entries(cloud.env)) vi.stubEnv(name, value);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(async () => {
  // Taking the entries out keeps them from the next test. Some tests have called stop themselves
  // by now, so it has to bear a second call. The services end before the cloud closes and the
  // folder goes.
  for (const stop of stops.splice(0)) await stop();
  cloud.close();
  rmSync(folder, { recursive: true });
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

/** Follows the sign-in page as a browser does, to one of the ways back. */
async function answerIn(url: string, answer: 'Allow' | 'Refuse'): Promise<Response> {
  const page = await (await fetch(url)).text();
  // The address stands in HTML, where each & is written as &amp;, so it is turned back before the
  // fetch.
  const link = new RegExp(`href="([^"]+)">${answer}<`).exec(page)![1]!;
  return fetch(link.replaceAll('&amp;', '&'));
}

/** The host's account service on this folder, with a keyring that seals nothing. */
async function start({
  packaged = false,
  keyring = true as boolean | Promise<boolean>,
  browser = (url: string): unknown => answerIn(url, 'Allow'),
} = {}) {
  // Set when the services register their handlers; the methods returned below rely on that having
  // happened by the time accountServices is done.
  let account!: Required<NonNullable<BridgeHandlers['account']>>;
  const told: AccountState[] = [];
  const page = { destroyed: () => false, send: (_: string, state: AccountState) => void told.push(state) };
  const host = {
    shell: {
      app: { path: () => folder },
      desktop: { openUrl: async (url: string) => void browser(url) },
      keyring: {
        // A promise given as keyring is waited for here, so a test can hold the answer back.
        available: async () => keyring,
        // Plain base64 lets a test read and rewrite what account.json holds.
        seal: async (text: string) => Buffer.from(text).toString('base64'),
        unseal: async (sealed: string) => Buffer.from(sealed, 'base64').toString(),
        forget: async () => {},
      },
      windows: () => [{ destroyed: () => false, page }],
    },
    build: { facts: { packaged, testable: true, version: '1.2.3' } },
    bridge: {
      register(handlers: BridgeHandlers) {
        account = handlers.account as typeof account;
        return () => {};
      },
    },
    // Failures of background tasks are swallowed here, as an unhandled rejection would fail the
    // whole test run.
    observe: (task: Promise<unknown>) => void task.catch(() => {}),
  } as unknown as Host;
  // The cloud notes what the speech backend would be told.
  const link = { connection: { remote: false }, baseUrl: cloud.url, requestHeaders: {} } as BackendLink;
  // The link points at the test cloud, so calls meant for the speech backend land in
  // cloud.requests too.
  const stop = await accountServices(() => ({ link })).account!(host);
  stops.push(stop!);
  return {
    told,
    stop: stop!,
    // Reads the state through refresh, which may ask the cloud: a session ended over there shows
    // in the answer.
    state: () => account.refresh(caller),
    signIn: () => account.signIn(caller, undefined),
    cancel: () => account.cancelSignIn(caller),
    signOut: () => account.signOut(caller),
    set: (switches: { accountEnabled?: boolean; syncEnabled?: boolean }) => account.setSwitches(caller, switches),
    rename: (display_name: string) => account.updateProfile(caller, { display_name }),
  };
}

test('while account features are off, nothing is sent, and switching them off ends the sign-in', async () => {
  const account = await start();
  // Signing in with the features off must not even open the browser's way to the cloud, hence the
  // empty list of requests.
  await account.signIn();
  expect(await account.state()).toMatchObject({ available: true, accountEnabled: false, prompted: false });
  expect(cloud.requests).toEqual([]);

  await account.set({ accountEnabled: true, syncEnabled: true });
  await account.signIn();
  expect(await account.state()).toMatchObject({
    signedIn: true,
    remembered: true,
    profile: { displayName: 'Ada Quill' },
  });
  expect(cloud.sessions).toBe(1);
  await account.set({ accountEnabled: false });
  // The session at the cloud may end after set has answered, so its end is polled for.
  await expect.poll(() => cloud.sessions).toBe(0);
  expect(await account.state()).toMatchObject({ signedIn: false, syncEnabled: false, notice: null, profile: null });
  // The stored sign-in is gone from the disk, and only the switches stay.
  expect(readdirSync(folder)).toEqual(['cloud-switches.json']);
});

test('a refused, a strange, a closed and an ended sign-in and a cloud that is away are told as what they are', async () => {
  let browser = (url: string): unknown => answerIn(url, 'Refuse');
  // The wrapper looks up browser at each call, so reassigning the variable changes how the next
  // sign-in is answered.
  const account = await start({ browser: (url) => browser(url) });
  await account.set({ accountEnabled: true });
  await account.signIn();
  expect(await account.state()).toMatchObject({ signedIn: false, signingIn: false, notice: 'sign_in_failed' });

  // A code that belongs to another program's sign-in, brought to ours.
  browser = async (url) => {
    const asked = new URL(url).searchParams;
    // The cloud is asked with a foreign challenge and state, and the right state is put back into
    // the link. The state then matches, which leaves the code itself, bound to the other
    // challenge, as the reason to refuse.
    const strangers = url.replace(asked.get('code_challenge')!, 'theirs').replace(asked.get('state')!, 'theirs');
    const link = /href="([^"]+)">Allow</.exec(await (await fetch(strangers)).text())![1]!;
    await fetch(link.replaceAll('&amp;', '&').replace('state=theirs', `state=${asked.get('state')}`));
  };
  await account.signIn();
  expect(await account.state()).toMatchObject({ signedIn: false, notice: 'sign_in_failed' });
  expect(cloud.sessions).toBe(0);

  browser = (url) => answerIn(url, 'Allow');
  // Only the request for the account fails, and that is enough to leave nobody signed in, with the
  // status as profileError.
  Object.assign(cloud, { failure: 500, failingPath: '/v1/account' });
  await account.signIn();
  expect(await account.state()).toMatchObject({ signedIn: false, notice: 'sign_in_failed', profileError: '500' });
  Object.assign(cloud, { failure: undefined, failingPath: undefined });
  // While the new one is under way, the earlier one can be read.
  await account.signIn();
  await expect.poll(() => account.told.at(-1)).toMatchObject({ signedIn: true, signingIn: false, notice: null });
  // Whatever session the failed sign-in opened has to end as well, so the count settles at one.
  await expect.poll(() => cloud.sessions).toBe(1);
  await account.signOut();

  let left = '';
  // This browser only notes the address and never answers, so the sign-in stays open. Awaiting it
  // before the cancel would hang.
  browser = (url) => (left = url);
  const waiting = account.signIn();
  await expect.poll(() => left).not.toBe('');
  expect(await account.state()).toMatchObject({ signingIn: true, notice: null });
  await account.cancel();
  await waiting;
  expect(await account.state()).toMatchObject({ signingIn: false, notice: null });
  // After a cancel nothing takes the answer any more, so a late Allow fails.
  await expect(answerIn(left, 'Allow')).rejects.toThrow();

  // Given up when the cloud has already agreed.
  const note = vi.spyOn(cloud.requests, 'push').mockImplementation((line) => {
    if (line === 'POST /auth/app/token') void account.cancel();
    return 0;
  });
  browser = (url) => answerIn(url, 'Allow');
  await account.signIn();
  expect(note).toHaveBeenCalledWith('POST /auth/app/token');
  // A session granted to a sign-in that was given up must be ended, not left behind at the cloud.
  await expect.poll(() => cloud.sessions).toBe(0);
  expect(await account.state()).toMatchObject({ signedIn: false, notice: null });
  // The count of requests further down needs the real push again.
  note.mockRestore();

  browser = (url) => answerIn(url, 'Allow');
  // Each use needs a new token from the cloud.
  cloud.accessSeconds = 1;
  await account.signIn();
  // With no failingPath set, the failure isn't tied to the account request, and the state says
  // offline instead of a status.
  cloud.failure = 503;
  expect(await account.state()).toMatchObject({ signedIn: false, notice: 'offline', profileError: 'offline' });
  const asked = cloud.requests.length;
  await sleep(200);
  // At most two requests in 200 milliseconds: an expired token and a cloud that is away must not
  // lead to a tight loop of retries.
  expect(cloud.requests.length - asked).toBeLessThan(3);
  cloud.failure = undefined;
  // The sign-in outlived the outage, as nobody signed in again. A session that the cloud ended, in
  // contrast, is dropped for good with its file.
  expect(await account.state()).toMatchObject({ signedIn: true, notice: null, profileError: null });
  cloud.endSessions();
  expect(await account.state()).toMatchObject({ signedIn: false, notice: 'signed_out_expired' });
  expect(readdirSync(folder)).not.toContain('account.json');
});

test('a sign-in that turns out to be another person’s ends, and a new name is the cloud’s', async () => {
  const account = await start();
  await account.set({ accountEnabled: true });
  await account.signIn();
  await account.state();
  expect(await account.rename('Ada Lark')).toMatchObject({ profile: { displayName: 'Ada Lark' } });
  expect(cloud.person.name).toBe('Ada Lark');
  await account.stop();

  // The kept sign-in now leads to another id than the one it was made with, so the next start must
  // not go on with it.
  cloud.person.id = 'SomebodyElse0000';
  const again = await start();
  expect(await again.state()).toMatchObject({ signedIn: false, notice: 'signed_out_expired' });
});

test('without a keyring the sign-in lasts for this run alone, and one of an earlier version is taken over', async () => {
  const passing = await start({ keyring: false });
  await passing.set({ accountEnabled: true });
  await passing.signIn();
  expect(await passing.state()).toMatchObject({ signedIn: true, remembered: false });
  await passing.stop();
  const account = await start();
  // Nothing was kept, so there is also nothing that could have expired: the notice stays null.
  expect(await account.state()).toMatchObject({ signedIn: false, notice: null });

  await account.signIn();
  await account.stop();
  const file = join(folder, 'account.json');
  const kept = () => JSON.parse(readFileSync(file, 'utf8')) as { v: number; token: string };
  // In version 2 the sealed text is JSON with the refresh token in it. Version 1 sealed the bare
  // token, and that is what gets written back here.
  const { refreshToken } = JSON.parse(Buffer.from(kept().token, 'base64').toString()) as { refreshToken: string };
  writeFileSync(file, JSON.stringify({ v: 1, token: Buffer.from(refreshToken).toString('base64') }));
  expect(await (await start()).state()).toMatchObject({ signedIn: true, remembered: true });
  // Starting with the old file also rewrites it in the new form.
  expect(kept().v).toBe(2);
});

test('a keyring that first asks for a password holds nobody up, and is heard when it answers', async () => {
  const before = await start();
  await before.set({ accountEnabled: true });
  await before.signIn();
  await before.state();
  await before.stop();

  let answer!: (isUsable: boolean) => void;
  // The keyring doesn't say whether it is usable until answer is called, as when a system dialog
  // waits for a password.
  const account = await start({ keyring: new Promise((resolve) => (answer = resolve)) });
  // The state comes at once, with signedIn still false though a sign-in is remembered. Switches
  // can be set in the meantime too.
  expect(await account.state()).toMatchObject({ accountEnabled: true, remembered: true, signedIn: false });
  expect(await account.set({ syncEnabled: true })).toMatchObject({ syncEnabled: true });
  answer(true);
  // No call is made after the answer, so the kept sign-in has to be taken up and told to the page
  // unasked.
  await expect.poll(() => account.told.at(-1)).toMatchObject({ signedIn: true, profile: { displayName: 'Ada Quill' } });
});

test('signing out of a cloud that is away forgets the sign-in all the same', async () => {
  const account = await start();
  await account.set({ accountEnabled: true });
  await account.signIn();
  cloud.failure = 502;
  await account.signOut();
  // The cloud can't be told with a 502, but the local sign-in goes regardless.
  expect(readdirSync(folder)).toEqual(['cloud-switches.json']);
});

test('the speech backend gets tokens while syncing is on, and nobody else does', async () => {
  const account = await start();
  await account.set({ accountEnabled: true });
  await account.signIn();
  await account.state();
  // The backend learns the address and token of the bridge from its environment, so the test reads
  // them from the options it would be spawned with.
  const { env } = await managedBackendSpawnOptions(1, '/', {
    env: {},
    platform: 'linux',
    home: folder,
    buildCommit: '',
  });
  const url = env['ONDRELLE_ACCOUNT_BRIDGE_URL']!;
  const authorization = `Bearer ${env['ONDRELLE_ACCOUNT_BRIDGE_TOKEN']}`;
  const ask = async (path: string, headers: Record<string, string> = { authorization }) => {
    const answer = await fetch(url + path, { headers });
    return [answer.status, await answer.json()];
  };
  // Being signed in isn't enough: with syncing off the bridge answers 200 but gives no token.
  expect(await ask('/token')).toEqual([200, { signed_in: false }]);
  await account.set({ syncEnabled: true });
  await expect.poll(() => cloud.requests).toContain('POST /api/cloud-sync/start');
  const [, grant] = await ask('/token');
  expect(grant).toMatchObject({
    signed_in: true,
    account_id: cloud.person.id,
    organization_id: 'org-ada',
    sync_api: `${cloud.url}/v1/sync`,
  });
  // The same grant is handed out again until fresh=1 asks for a new one.
  const [, same] = await ask('/token');
  expect(same).toEqual(grant);
  const [, fresh] = await ask('/token?fresh=1');
  expect(fresh).not.toEqual(grant);

  expect(await ask('/token', {})).toEqual([403, { error: 'Forbidden' }]);
  // Even the right token is refused once an Origin header comes along, which is what browsers add
  // to cross-origin requests.
  expect(await ask('/token', { authorization, origin: 'https://ondrelle.localhost' })).toEqual([
    403,
    { error: 'Forbidden' },
  ]);
  // The path has to match exactly, so a trailing slash is already unknown.
  expect(await ask('/token/')).toEqual([404, { error: 'Not found' }]);
  cloud.failure = 500;
  // A failing cloud is told as something to retry and not as a sign-out, and syncing isn't stopped
  // because of it.
  expect(await ask('/token?fresh=1')).toEqual([503, { signed_in: false, retry: true }]);
  expect(cloud.requests).not.toContain('POST /api/cloud-sync/stop');
  await account.set({ syncEnabled: false });
  await expect.poll(() => cloud.requests).toContain('POST /api/cloud-sync/stop');
  await account.stop();
  // Stopping the services closes the bridge, so the request itself fails instead of getting a
  // status.
  await expect(ask('/token')).rejects.toThrow();
});

test('a build that names no cloud has no accounts, whatever was switched on before', async () => {
  // Leaves the switch turned on in the folder for the next start to find.
  await (await start()).set({ accountEnabled: true });
  vi.stubEnv('ONDRELLE_ACCOUNT_CONFIG', '');
  vi.stubEnv('ONDRELLE_CLOUD_ENV', 'prod');
  const account = await start({ packaged: true });
  // All switches read as off despite the stored one and the one just asked for; only prompted
  // still shows that a choice was made.
  expect(await account.set({ syncEnabled: true })).toMatchObject({
    available: false,
    accountEnabled: false,
    syncEnabled: false,
    prompted: true,
  });
});
