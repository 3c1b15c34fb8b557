import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SettingsCloud } from '#speech/sync/cloud.ts';
import { SettingsSync } from '#speech/sync/settings-sync.ts';
import { createSyncStore } from '#tests/support/outside/cloud-sync.ts';
import { startWayStation } from '#tests/support/way-station.ts';
import { expect, onTestFinished, test, vi } from 'vitest';

const THEME = 'ondrelle.theme.v2';
const APPEARANCE = 'ondrelle.appearance';
const LOCALE = 'ondrelle.locale';
const FAVORITES = 'ondrelle.gallery.favorites.v1';
const ALL = { settings: true, shortcuts: true, favorites: true };

/** One cloud, and the application that lends its account, which is named after the way. */
async function startCloud(options?: Parameters<typeof createSyncStore>[0]) {
  const store = createSyncStore(options);
  const lent: { signedIn: boolean; expired: boolean; name?: string; as?: string } = { signedIn: true, expired: false };
  /** What the cloud says to everything while this is set. */
  const trouble: { answer?: { status?: number; json?: unknown } | undefined } = {};
  const station = await startWayStation(async ({ method, address, headers, body }) => {
    const [, account, place] = address.split('/');
    if (place?.startsWith('token')) {
      const pass = lent.expired && !place.endsWith('fresh=1') ? 'expired' : (lent.as ?? account);
      const grant = { signed_in: true, account_id: lent.name ?? account, access_token: pass, sync_api: station.url };
      return { json: lent.signedIn ? grant : {} };
    }
    if (trouble.answer) return trouble.answer;
    const name = headers.authorization?.slice('Bearer '.length) ?? 'expired';
    if (name === 'expired') return { status: 401 };
    const { status = 200, body: json } = await store.answer({
      account: name,
      method,
      path: address,
      body: body && JSON.parse(body),
    });
    return { status, json };
  });
  const bridge = (account = 'ada') => ({ url: `${station.url}/${account}`, token: 'of this run' });
  return { store, lent, trouble, station, bridge };
}

interface Device {
  clock?: () => number;
  account?: string;
}

async function addDevice({ bridge }: Awaited<ReturnType<typeof startCloud>>, { clock, account }: Device = {}) {
  const dataDir = await mkdtemp(join(tmpdir(), 'ondrelle-sync-'));
  const cloud = new SettingsCloud(bridge(account), () => undefined);
  const sync = new SettingsSync({ dataDir, cloud, ...(clock && { clock }) });
  onTestFinished(async () => {
    await sync.stop();
    await rm(dataDir, { recursive: true, force: true });
  });
  return sync;
}

const valuesOf = async (sync: SettingsSync) => {
  const { values } = await sync.newsSince(1);
  return Object.fromEntries(values.map(({ key, value }) => [key, value]));
};
/** A person's change in a page that knows everything. */
const change = async (sync: SettingsSync, key: string, value: unknown) =>
  await sync.write(key, value, (await sync.newsSince(1)).seq, 0);

/** Before a device asks by itself for what it may have missed. */
const soon = { timeout: 20_000, interval: 20 };

test('two devices that were changed offline end equal, with the newest of everything, whatever their clocks say', async () => {
  let now = Date.parse('2027-01-01');
  const cloud = await startCloud({ clock: () => now, pageSize: 3 });
  const random = (below: number) => Math.floor(Math.random() * below);
  const order = async (_: unknown, number: number) => {
    const account = `order-${number}`;
    const devices = [
      await addDevice(cloud, { account, clock: () => now + 3_600_000 }),
      await addDevice(cloud, { account, clock: () => now - 86_400_000 }),
    ];
    for (const sync of devices) await sync.turnOn(ALL, false);
    for (const sync of devices) await sync.stop();

    const newest: Record<string, unknown> = {};
    const record: Record<string, unknown> = {};
    const stars = new Set<string>();
    const own = devices.map(() => ({ record: {} as Record<string, unknown>, stars: new Set<string>() }));
    const told: string[] = [];
    for (let step = 0; step < 12; step++) {
      now += 1000;
      const at = random(2);
      const sync = devices[at]!;
      const kept = own[at]!;
      const kind = random(3);
      told.push(`${at}:${kind}`);
      if (kind === 0) await change(sync, LOCALE, (newest[LOCALE] = ['de', 'en', 'fr'][random(3)] + String(step)));
      else if (kind === 1) {
        const field = ['mode', 'light', 'dark'][random(3)]!;
        record[field] = kept.record[field] = `look ${step}`;
        await change(sync, THEME, { ...kept.record });
      } else {
        const star = `voice ${random(4)}`;
        // Off where it is on.
        const isOn = kept.stars.delete(star);
        if (!isOn) kept.stars.add(star);
        if (isOn) stars.delete(star);
        else stars.add(star);
        await change(sync, FAVORITES, [...kept.stars]);
      }
    }
    if (Object.keys(record).length > 0) newest[THEME] = record;
    // Who comes back first must not matter.
    for (const sync of random(2) ? devices : devices.toReversed()) sync.start();
    await vi.waitFor(async () => {
      // Where a star came and went, nobody else has heard of it.
      const [one, other] = await Promise.all(
        devices.map(async (sync) => ({ [FAVORITES]: [], ...(await valuesOf(sync)) })),
      );
      expect(one, told.join(' ')).toEqual(other);
      const { [FAVORITES]: favorites, ...others } = one!;
      expect(others, told.join(' ')).toEqual(newest);
      expect(new Set(favorites as string[]), told.join(' ')).toEqual(stars);
    }, soon);
  };
  await Promise.all(Array.from({ length: 30 }, order));
});

test('a new device gets the settings of the others and keeps its own favourites; a choice can leave the cloud again', async () => {
  const cloud = await startCloud();
  const [desk, laptop] = [await addDevice(cloud), await addDevice(cloud)];
  await desk.turnOn(ALL, false);
  await change(desk, THEME, { mode: 'dark', light: 'default' });
  await change(desk, APPEARANCE, { font: 'system', glass: false, scale: 125 });
  await change(desk, FAVORITES, ['ada']);
  await change(desk, LOCALE, 'de');
  await change(desk, LOCALE, null);
  await vi.waitFor(() => {
    const kept = cloud.store.valuesOf('ada');
    expect([kept.size, kept.get(`${LOCALE}/`)]).toEqual([6, undefined]);
  }, soon);

  await laptop.turnOn(ALL, false);
  // As a page begins: it hears the news, then tells all that it has.
  const first = await laptop.newsSince(0);
  expect(first.values).toEqual([
    { key: THEME, value: { mode: 'dark', light: 'default' } },
    { key: APPEARANCE, value: { font: 'system', glass: false } },
  ]);
  await laptop.write(FAVORITES, ['bob'], first.seq, 0);
  for (const sync of [desk, laptop])
    await vi.waitFor(async () => expect((await valuesOf(sync))[FAVORITES]).toEqual(['ada', 'bob']), soon);

  // Another device changes the theme, which this page hasn't heard of: it may still change something else of it.
  const { seq } = await laptop.newsSince(first.seq);
  await change(desk, THEME, { mode: 'light', light: 'default' });
  await vi.waitFor(async () => expect((await valuesOf(laptop))[THEME]).toMatchObject({ mode: 'light' }), soon);
  await expect(laptop.write(THEME, { mode: 'dark', light: 'default' }, seq, 0)).rejects.toMatchObject({ status: 409 });
  await laptop.write(THEME, { mode: 'dark', light: 'rose' }, seq, 0);
  expect((await valuesOf(laptop))[THEME]).toEqual({ mode: 'light', light: 'rose' });
  await expect(laptop.write('ks_api_key', 'secret', seq, 0)).rejects.toMatchObject({ status: 409 });

  await laptop.choose({ ...ALL, favorites: false }, ['favorites']);
  expect([...cloud.store.valuesOf('ada')].filter(([, value]) => value === true)).toEqual([]);
  expect((await valuesOf(desk))[FAVORITES]).toEqual(['ada', 'bob']);
  expect(laptop.keys.keys).not.toContain(FAVORITES);
  await laptop.choose(ALL);
  await laptop.write(FAVORITES, ['bob'], (await laptop.newsSince(0)).seq, 0);
  await vi.waitFor(() => expect(cloud.store.valuesOf('ada').get(`${FAVORITES}/bob`)).toBe(true), soon);
});

test('many removals ask, a full cloud keeps the rest here, and a removed device stops until it is set up again', async () => {
  const cloud = await startCloud();
  const [desk, laptop] = [await addDevice(cloud), await addDevice(cloud)];
  for (const sync of [desk, laptop]) await sync.turnOn(ALL, false);
  const voices = Array.from({ length: 8 }, (_, number) => `voice ${number}`);
  await change(desk, FAVORITES, voices);
  await vi.waitFor(async () => expect((await valuesOf(laptop))[FAVORITES]).toEqual(voices), soon);

  await change(laptop, FAVORITES, []);
  await vi.waitFor(() => expect(laptop.status.status.pending_mass_delete).toEqual({ count: 8 }), soon);
  await change(laptop, LOCALE, 'de');
  await vi.waitFor(async () => expect((await valuesOf(desk))[LOCALE]).toBe('de'), soon);
  expect((await valuesOf(desk))[FAVORITES]).toEqual(voices);
  await laptop.confirmRemovals();
  await vi.waitFor(async () => expect((await valuesOf(desk))[FAVORITES]).toEqual([]), soon);
  expect(laptop.status.status.pending_mass_delete).toBeUndefined();

  cloud.store.change('ada', { limitBytes: 100 });
  await change(desk, THEME, { mode: 'dark', light: 'x'.repeat(200) });
  await vi.waitFor(() => expect(desk.status.status.storage_full).toBe(true), soon);
  cloud.store.change('ada', { limitBytes: 10_000 });
  await vi.waitFor(async () => expect((await valuesOf(laptop))[THEME]).toMatchObject({ mode: 'dark' }), soon);
  await vi.waitFor(() => expect(desk.status.status.storage_full).toBe(false), soon);

  await desk.removeDevice(laptop.status.device_id);
  await vi.waitFor(() => expect(laptop.status.status.stopped).toBe('device_revoked'), soon);
  await change(desk, LOCALE, 'fr');
  await vi.waitFor(() => expect(cloud.store.valuesOf('ada').get(`${LOCALE}/`)).toBe('fr'), soon);
  await laptop.turnOn(ALL, true);
  expect(laptop.status.status.stopped).toBeUndefined();
  expect((await valuesOf(laptop))[LOCALE]).toBe('fr');
});

test('an odd answer of the cloud does no lasting harm', async () => {
  const cloud = await startCloud();
  const sync = await addDevice(cloud);
  await sync.turnOn(ALL, false);
  cloud.trouble.answer = { json: { now: 0, items: [], taken: [], newer: [], full: [], version: 0, more: false } };
  await change(sync, LOCALE, 'de');
  await vi.waitFor(() => expect(sync.status.status.offline).toBe(true), soon);
  cloud.trouble.answer = undefined;
  await vi.waitFor(() => expect(cloud.store.valuesOf('ada').get(`${LOCALE}/`)).toBe('de'), soon);
});

test('an expired pass is renewed; without an account, or with sync off, nobody hears anything of this device', async () => {
  const cloud = await startCloud();
  const sync = await addDevice(cloud);
  const asked = () => cloud.station.passed.filter(({ address }) => !address.startsWith('/ada/token')).length;
  cloud.lent.signedIn = false;
  sync.start();
  await expect(sync.turnOn(ALL, false)).rejects.toMatchObject({ status: 409 });
  expect(asked()).toBe(0);
  cloud.lent.signedIn = true;
  await sync.turnOn(ALL, false);
  await vi.waitFor(() => expect(cloud.station.passed.at(-1)!.address).toContain('wait=25'), soon);
  cloud.lent.expired = true;
  await change(sync, LOCALE, 'fr');
  await vi.waitFor(() => expect(cloud.store.valuesOf('ada').get(`${LOCALE}/`)).toBe('fr'), soon);
  await sync.stop();
  const before = cloud.station.passed.length;
  await change(sync, LOCALE, 'de');
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(cloud.station.passed).toHaveLength(before);
});

test.each([
  ['somebody else has signed in', 'bob'],
  ['the account has lost its devices', 'ada'],
])('what still waits for the cloud goes nowhere when %s: they are asked what to share', async (_, name) => {
  const cloud = await startCloud();
  const sync = await addDevice(cloud);
  await sync.turnOn(ALL, false);
  cloud.trouble.answer = { status: 503 };
  await sync.choose({ ...ALL, shortcuts: false });
  await change(sync, FAVORITES, ['of ada']);
  await vi.waitFor(() => expect(sync.status.status.offline).toBe(true), soon);
  await sync.stop();
  expect(sync.devices).toEqual([]);

  cloud.trouble.answer = undefined;
  Object.assign(cloud.lent, { name, as: 'another' });
  sync.start();
  await vi.waitFor(() => expect(sync.status.enabled).toBe(false), soon);
  expect(cloud.store.valuesOf('another').size).toBe(0);
  expect(await valuesOf(sync)).toEqual({});
});
