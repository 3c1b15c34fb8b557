/*
 * Shows the account settings against a doubled bridge and doubled cloud sync requests, and checks
 * what the page tells and what it sends. Most tests go through one helper that takes an account
 * state and a sync status, renders the page and returns the recorded writes, the switch mock and
 * the host double. A write changes the status that later requests get, so the page can be followed
 * from one step to the next. The last test renders the sync runtime instead and needs no page.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CloudSyncRuntime } from '#page/features/cloud-sync/cloud-sync-runtime.ts';
import { AccountSettings } from '#page/features/cloud-sync/panel/account-settings.tsx';
import type { CloudSyncStatus } from '#shared/wire/cloud-sync.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBackendStatusSnapshot } from '#page/lib/backend/status.ts';
import type { AccountState } from '#shared/wire/account.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => {
  // The client is shared by the tests, so a status or device list left in its cache would show up
  // in the next one.
  queryClient.clear();
  vi.unstubAllGlobals();
});

const signedIn: AccountState = {
  available: true,
  accountEnabled: true,
  syncEnabled: true,
  prompted: true,
  remembered: true,
  signedIn: true,
  signingIn: false,
  notice: null,
  accountId: 'A1b2C3d4E5f6G7h8',
  profile: null,
  profileError: null,
  links: null,
};

const sound: CloudSyncStatus = {
  enabled: true,
  device_id: 'desk',
  choices: { settings: true, shortcuts: true, favorites: true },
  collections: [],
  usage: { used_bytes: 0, limit_bytes: 0 },
  status: { storage_full: false, offline: false, conflicts: [], paused: {}, needs_update: [] },
  other_devices: [],
};

/** Shows the page and gives what it sends to change something. */
async function show(account: Partial<AccountState>, sync: CloudSyncStatus = sound) {
  const state = { ...signedIn, ...account };
  // Answers with the patched state but leaves `state` as it was, so the page has to go by this
  // answer to show the change.
  const setSwitches = vi.fn(async (patch: object) => ({ ...state, ...patch }));
  const host = bridgeDouble({ account: { get: async () => state, setSwitches } });
  const sent: [string, unknown][] = [];
  let status = sync;
  // Records a write as its path after /cloud-sync/ and its parsed body; an empty body stays an
  // empty string. The answer is the status the test began with, switched on: the choices that were
  // sent are not taken over.
  const note = async (request: Request) => {
    const text = await request.text();
    sent.push([new URL(request.url).pathname.split('/cloud-sync/')[1]!, text && JSON.parse(text)]);
    status = { ...sync, enabled: true };
    return { body: status };
  };
  // Replaces the first space only, so "GET status" becomes "GET /api/cloud-sync/status".
  const at = (line: string) => line.replace(' ', ' /api/cloud-sync/');
  answerRequests({
    // A function, so that a request made after a write gets the new status.
    [at('GET status')]: () => ({ body: status }),
    [at('GET devices')]: {
      body: {
        devices: [
          { id: 'desk', name: 'Desk', platform: 'linux', os_version: 'Debian', last_seen_at: '', current: true },
          { id: 'lap/top', name: 'Laptop', platform: 'macos', os_version: '', last_seen_at: '', current: false },
        ],
      },
    },
    ...Object.fromEntries(
      [
        'POST on',
        'PUT choices',
        'POST confirm-deletes',
        'POST use-choices-of/lap%2Ftop',
        'POST devices/lap%2Ftop/revoke',
      ].map((line) => [at(line), note]),
    ),
  });
  await render(
    <QueryClientProvider client={queryClient}>
      <AccountSettings />
    </QueryClientProvider>,
  );
  return { sent, setSwitches, host };
}

const toggle = (name: string) => page.getByRole('switch', { name });
const button = (name: string) => page.getByRole('button', { name });

test('sync is set up with what was chosen; who turns something off says what becomes of the cloud’s copy', async () => {
  const { sent } = await show({}, { ...sound, enabled: false });
  // The status has all three choices on, but while sync is off the form starts with the settings
  // alone. That is also what "on" then sends.
  await expect.element(toggle('Shortcuts')).not.toBeChecked();
  await button('Turn on sync').click();
  await expect.element(page.getByText('This device')).toBeVisible();
  expect(sent).toEqual([['on', { choices: { settings: true, shortcuts: false, favorites: false } }]]);

  await toggle('Gallery favourites').click();
  // Still one write: turning a collection off asks first what becomes of its copy, and the answer
  // to that sends the change.
  expect(sent).toHaveLength(1);
  await button('Also remove from the cloud').click();
  await expect.poll(() => sent).toHaveLength(2);
  // Shortcuts are true here because the answer to "on" brought the choices of the status, not
  // those sent before.
  expect(sent[1]).toEqual([
    'choices',
    { choices: { settings: true, shortcuts: true, favorites: false }, remove_from_cloud: ['favorites'] },
  ]);
  expect(page.getByRole('dialog').query()).toBeNull();
});

test('everything that needs the person is told, with the way out', async () => {
  // Read before this device was removed.
  const desk = { id: 'desk', name: 'Desk', platform: 'linux', os_version: 'Debian', last_seen_at: '', current: true };
  // Put in the cache before the page is shown, so that the page could still take this device for a
  // present one.
  queryClient.setQueryData(queryKeys.cloudSyncDevices, { devices: [desk] });
  const { sent } = await show(
    {},
    {
      ...sound,
      collections: [
        { name: 'settings', enabled: false },
        { name: 'voices', enabled: true },
      ],
      usage: { used_bytes: 1023, limit_bytes: 2 ** 20 },
      status: {
        stopped: 'device_revoked',
        storage_full: true,
        offline: true,
        pending_mass_delete: { count: 12 },
        conflicts: [{ keys: ['older'] }, { keys: ['ondrelle.theme.v2', 'from-a-newer-version'] }],
        paused: {},
        needs_update: ['settings', 'shortcuts'],
      },
      other_devices: [{ device_id: 'lap/top' }],
    },
  );
  // 1023 stays in bytes, being just below 1024, and 2 ** 20 is 1.0 MB. The conflict line names the
  // keys of the last entry, with a name for the theme key and the bare key where none is known.
  // `paused` is empty, so the pause has to come from the settings collection, the one that is not
  // enabled.
  for (const text of [
    'This device was removed from sync.',
    'Your cloud storage is full (1023 B of 1.0 MB).',
    'You are offline.',
    'Changed on another device: Theme, from-a-newer-version',
    'Paused by Ondrelle',
    'Update Ondrelle to sync “Shortcuts”',
  ])
    await expect.element(page.getByText(text)).toBeVisible();
  // Exact, since the notice about the removal begins with the same words.
  expect(page.getByText('This device', { exact: true }).query()).toBeNull();
  await expect.element(toggle('Voices')).toBeDisabled();
  await button('Set up again').click();
  await expect.poll(() => sent).toEqual([['on', { choices: sound.choices, new_device: true }]]);
  // The write before was answered with the same troubles, so this alert is still there to be
  // clicked.
  await page.getByRole('alert').filter({ hasText: 'Items: 12' }).getByRole('button').click();
  await expect.poll(() => sent).toHaveLength(2);
  await button('Same choices as lap/top').click();
  // The slash in the id has to travel as %2F, or it would split the path.
  await expect.poll(() => sent.at(-1)![0]).toBe('use-choices-of/lap%2Ftop');
});

test('what somebody else had set up here isn’t set up for whoever signs in next', async () => {
  // Sync is enabled in this status, but its account id differs from that of the signed-in account,
  // so the page offers to set it up anew.
  await show({}, { ...sound, account_id: 'SomebodyElse0000' });
  await expect.element(button('Turn on sync')).toBeVisible();
});

test('another device can be removed, this one can’t', async () => {
  const { sent } = await show({});
  await page.getByRole('listitem').filter({ hasText: 'Laptop' }).getByRole('button').click();
  await expect.poll(() => sent.map(([path]) => path)).toEqual(['devices/lap%2Ftop/revoke']);
  expect(page.getByRole('listitem').filter({ hasText: 'Desk' }).getByRole('button').query()).toBeNull();
});

test('who is signed out can turn sync off, and not on', async () => {
  const { setSwitches } = await show({ signedIn: false });
  await expect.element(button('Sign in')).toBeVisible();
  await toggle('Cloud sync').click();
  expect(setSwitches).toHaveBeenCalledWith({ syncEnabled: false });
  // Follows from the answer of setSwitches: sync is now off and nobody is signed in, which leaves
  // no way to turn it on.
  await expect.element(toggle('Cloud sync')).toBeDisabled();
});

test('the sync of a backend on another computer stays out of reach', async () => {
  const { host } = await show({});
  // Waits for the switch to be there, otherwise its absence below would prove nothing.
  await expect.element(toggle('Shortcuts')).toBeVisible();
  const local = getBackendStatusSnapshot();
  host.push('backend:status', { ...local, stage: 'ready', remote: true });
  await expect.element(page.getByText('Sync is not available')).toBeVisible();
  expect(toggle('Shortcuts').query()).toBeNull();
  // The backend status lives outside the rendered page, so it is put back for the tests that
  // follow.
  host.push('backend:status', local);
});

test('sharing begins although its first request fails', async () => {
  bridgeDouble({ account: { get: async () => signedIn } });
  let asked = 0;
  const made = answerRequests({
    'GET /api/cloud-sync/status': { body: sound },
    'GET /api/cloud-sync/local/keys': () => (asked++ ? { body: { keys: [] } } : { status: 500 }),
    'GET /api/cloud-sync/local': { body: { values: [], seq: 1 } },
  });
  await render(
    <QueryClientProvider client={queryClient}>
      <CloudSyncRuntime />
    </QueryClientProvider>,
  );
  // This request comes after the keys are known, so seeing it proves that the failed start was
  // tried again.
  await expect.poll(() => made).toContain('GET /api/cloud-sync/local?since=0');
});
