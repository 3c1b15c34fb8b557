/*
 * Plays 2000 seeded runs of three devices that share one theme through a simulated cloud store,
 * and checks that every device ends with the newest value of each field. A change goes from a
 * device's page into its ledger, from there to the store as a pending item, and from the store
 * into the other ledgers and at last their pages. Answers are held back and applied in random
 * order, then all is settled before the comparison.
 */
import { confirmSent, keptLedger, newsSince, pendingOf, receive, write } from '#speech/sync/ledger.ts';
import * as v from 'valibot';
import { createSyncStore } from '#tests/support/outside/cloud-sync.ts';
import { expect, test } from 'vitest';

const THEME = 'ondrelle.theme.v2';
const FIELDS = ['mode', 'light', 'dark'];

/** The same numbers for the same seed, so that a failure can be looked at. */
const randomFrom = (seed: number) => (below: number) => {
  // Keeps 31 bits of state and drops the low 8 from the result, as they repeat soonest in such a
  // generator. Seed 1 becomes 1103527590, shifted 4310654, so `below` 3 gives 2.
  seed = (Math.imul(seed, 1_103_515_245) + 12_345) & 0x7fff_ffff;
  return (seed >>> 8) % below;
};

test('in every order of changes, answers and pages that are late, the newest change of each thing wins everywhere', async () => {
  for (let seed = 1; seed <= 2000; seed++) {
    const random = randomFrom(seed);
    // Moves on by 1000 with each step, so no two changes share a time and the newest is never in
    // doubt.
    let now = 1000;
    const cloud = createSyncStore({ clock: () => now, pageSize: 2 });
    const ask = async (method: string, path: string, body?: object) =>
      (await cloud.answer({ account: 'ada', method, path, body })).body as never;
    const devices = await Promise.all(
      [0, 1, 2].map(async (id) => {
        await ask('POST', '/devices', { id: `${id}` });
        return {
          id: `${id}`,
          ledger: v.parse(keptLedger, {}),
          version: 0,
          page: { seq: 1, theme: {} as Record<string, unknown> },
        };
      }),
    );
    type Device = (typeof devices)[number];

    /** The answer to what was sent comes later: until then, the device may be changed. */
    const send = async (device: Device) => {
      // Kept for `confirmSent`, so that the ledger can tell what was sent from what was changed
      // while the answer was under way.
      const sent = pendingOf(device.ledger, () => true);
      const items = sent.map(([name, { value, version, changedAt }]) => ({
        name,
        collection: 'settings',
        base: version,
        changed_at: changedAt,
        value,
      }));
      const { taken, newer } = await ask('POST', '/items', { device: device.id, items });
      return () => {
        device.ledger = receive(confirmSent(device.ledger, sent, taken), newer).ledger;
      };
    };
    const read = async (device: Device) => {
      const { items, version, more } = await ask('GET', `/items?device=${device.id}&since=${device.version}`);
      return () => {
        device.ledger = receive(device.ledger, items).ledger;
        // A late answer may be older than one already applied: at version 6, a late 4 must not
        // move the device back.
        device.version = Math.max(device.version, version);
        return more as boolean;
      };
    };
    const show = ({ ledger, page }: Device) => {
      for (const { value } of newsSince(ledger, [THEME], page.seq)) page.theme = (value ?? {}) as typeof page.theme;
      page.seq = ledger.seq;
    };

    const newest: Record<string, unknown> = {};
    // Answers not yet applied. Picking one may hit the index just past the end, and then nothing
    // happens in that step.
    const late: (() => unknown)[] = [];
    for (let step = 0; step < 25; step++) {
      now += 1000;
      const device = devices[random(3)]!;
      const kind = random(6);
      if (kind < 2) {
        const field = FIELDS[random(3)]!;
        newest[field] = device.page.theme[field] = `${device.id} at ${now}`;
        // The whole theme is written, with fields that may be outdated on this page. `seenSeq`
        // tells the ledger how much of it the page had seen.
        const written = write(device.ledger, THEME, { ...device.page.theme }, { seenSeq: device.page.seq, at: now });
        device.ledger = written.ledger;
      } else if (kind === 2) late.push(await send(device));
      else if (kind === 3) late.push(await read(device));
      else if (kind === 4) show(device);
      else late.splice(random(late.length + 1), 1)[0]?.();
    }
    for (const answer of late) answer();
    // Nothing is late any more; repeated rounds carry each device's last changes to the others.
    for (let round = 0; round < 8; round++)
      for (const device of devices) {
        (await send(device))();
        while ((await read(device))()) {}
      }
    for (const device of devices) {
      show(device);
      expect(device.page.theme, `device ${device.id}, seed ${seed}`).toEqual(newest);
    }
  }
});
