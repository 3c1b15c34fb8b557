/*
 * Keeps each account's settings in memory and answers the requests by which devices share them. A
 * device has to register first. Then it sends entries together with the version it last knew, and
 * reads what is newer than a version it names, waiting a while if there is nothing yet. Changes to
 * an account emit an event that wakes its waiting reads. `syncRoutes` fits the store into the
 * cloud's server.
 */
import { EventEmitter, once } from 'node:events';
import type { SentItem } from '#speech/sync/cloud.ts';
import type { CloudCopy } from '#speech/sync/ledger.ts';
import type { CloudAccount, SyncDevice } from '#speech/sync/sound-answers.ts';
import type { CloudAnswer, CloudRoutes } from './cloud.ts';

type Stored = CloudCopy & { collection: string };

interface Account {
  items: Map<string, Stored>;
  /**
   * One counter for all entries of the account, so a device needs to remember a single number to
   * ask for what it missed.
   */
  version: number;
  devices: Map<string, SyncDevice>;
  /**
   * Kept after removal, so that the device is told `device_revoked` instead of `device_unknown`
   * and can't register again under its id.
   */
  revoked: Set<string>;
  suspended: boolean;
  collections: CloudAccount['collections'];
  limitBytes: number;
  changes: EventEmitter;
}

export interface SyncRequest {
  /** Whose access token came with it. */
  account: string;
  method: string;
  /** Below the address of the sync API, with its query. */
  path: string;
  body: unknown;
}

/**
 * Every waiting read is a listener, so their limit is lifted: beyond ten, Node would print a
 * warning. The space is 50 * 2 ** 20 = 52,428,800 bytes.
 */
const newAccount = (): Account => ({
  items: new Map(),
  version: 0,
  devices: new Map(),
  revoked: new Set(),
  suspended: false,
  collections: ['settings', 'shortcuts', 'favorites'].map((name) => ({ name, enabled: true })),
  limitBytes: 50 * 2 ** 20,
  changes: new EventEmitter().setMaxListeners(0),
});

/**
 * Forgotten entries have no value and take no space. The name `size` with the value 12 counts as
 * `size12`, 6 bytes.
 */
const sizeOf = ({ name, value }: { name: string; value?: unknown }) =>
  value === undefined ? 0 : Buffer.byteLength(name + JSON.stringify(value));

const PAGE = 50;
const LONGEST_WAIT_S = 30;

/**
 * The cloud's store of settings: entries whose versions only grow, taken from a device only when it knew the newest one.
 * `clock` is what all devices compare their changes by.
 */
export function createSyncStore({ clock = Date.now, pageSize = PAGE } = {}) {
  const accounts = new Map<string, Account>();
  const accountOf = (name: string) => {
    const account = accounts.get(name) ?? newAccount();
    accounts.set(name, account);
    return account;
  };

  const usedBytes = ({ items }: Account) => [...items.values()].reduce((sum, item) => sum + sizeOf(item), 0);

  const describe = (account: Account): CloudAccount => ({
    collections: account.collections,
    usage: {
      used_bytes: usedBytes(account),
      limit_bytes: account.limitBytes,
      collections: account.collections.map(({ name }) => {
        const live = [...account.items.values()].filter((item) => item.collection === name && item.value !== undefined);
        return { name, items: live.length, bytes: live.reduce((sum, item) => sum + sizeOf(item), 0) };
      }),
    },
    devices: [...account.devices.values()],
  });

  function store(account: Account, item: Omit<Stored, 'version'>): Stored {
    const stored = { ...item, version: ++account.version };
    account.items.set(item.name, stored);
    return stored;
  }

  async function read(account: Account, query: URLSearchParams) {
    const since = Number(query.get('since'));
    const wait = Math.min(Number(query.get('wait')), LONGEST_WAIT_S);
    // No await lies between this check and the listener, so no change can slip through. Running
    // out of time rejects, which the catch turns into an ordinary answer without news.
    if (account.version <= since && wait > 0) {
      await once(account.changes, 'change', { signal: AbortSignal.timeout(wait * 1000) }).catch(() => undefined);
    }
    // Sorted, because a Map leaves a replaced entry in its old place and paging needs rising
    // versions.
    const news = [...account.items.values()]
      .filter(({ version }) => version > since)
      .toSorted((one, other) => one.version - other.version);
    const items = news.slice(0, pageSize);
    const more = news.length > items.length;
    // A cut answer names the version of its last entry, so that asking on from there skips
    // nothing. With versions 1 to 120 and pages of 50, the answers end at 50, 100 and 120.
    const version = more ? items.at(-1)!.version : account.version;
    return { now: clock(), items, version, more, account: describe(account) };
  }

  function write(account: Account, items: readonly SentItem[]) {
    const answer = { now: clock(), taken: [] as Stored[], newer: [] as Stored[], full: [] as string[] };
    for (const { base, ...item } of items) {
      const present = account.items.get(item.name);
      // A new entry needs base 0. If two devices both send base 4, the first one's change raises
      // the version and the second gets that entry back in `newer`. The same happens to a name
      // sent twice in one request.
      if ((present?.version ?? 0) !== base) {
        // It can only know of one that it was told of.
        if (present) answer.newer.push(present);
        continue;
      }
      // An entry that shrinks or keeps its size passes even when the account is full. With 90 of
      // 100 bytes used, growing one from 20 to 35 would make 105, so only its name comes back, in
      // `full`.
      const growth = sizeOf(item) - (present ? sizeOf(present) : 0);
      if (growth > 0 && usedBytes(account) + growth > account.limitBytes) answer.full.push(item.name);
      // No device's clock may make a change that nobody can replace.
      else answer.taken.push(store(account, { ...item, changed_at: Math.min(item.changed_at, answer.now) }));
    }
    return answer;
  }

  async function answer({ account: name, method, path, body }: SyncRequest): Promise<CloudAnswer> {
    const account = accountOf(name);
    const { pathname, searchParams } = new URL(path, 'http://cloud');
    // Splits before decoding, so that an encoded slash stays part of an id.
    const [place, id, action] = pathname.slice(1).split('/').map(decodeURIComponent);
    const refusal = (error: string) => ({ status: 403, body: { error } });
    if (account.suspended) return refusal('account_suspended');

    if (method === 'POST' && place === 'devices' && !id) {
      const device = body as SyncDevice;
      if (account.revoked.has(device.id)) return refusal('device_revoked');
      account.devices.set(device.id, { ...device, last_seen_at: new Date(clock()).toISOString() });
      account.changes.emit('change');
      return { body: {} };
    }
    if (method === 'POST' && place === 'devices' && action === 'remove') {
      if (account.devices.delete(id!)) account.revoked.add(id!);
      account.changes.emit('change');
      return { body: {} };
    }

    const fields = (body ?? {}) as { device?: string; items?: SentItem[] };
    const caller = fields.device ?? searchParams.get('device') ?? '';
    const refused = () =>
      account.revoked.has(caller)
        ? refusal('device_revoked')
        : account.devices.has(caller)
          ? undefined
          : refusal('device_unknown');
    const before = refused();
    if (before) return before;
    account.devices.get(caller)!.last_seen_at = new Date(clock()).toISOString();

    if (method === 'GET' && place === 'items') {
      const news = await read(account, searchParams);
      // Asked again, since the device may have been removed while it waited. The removal wakes the
      // read, which must then not hand out settings.
      return refused() ?? { body: news };
    }
    if (method === 'POST' && place === 'items') {
      const outcome = write(account, fields.items ?? []);
      if (outcome.taken.length > 0) account.changes.emit('change');
      return { body: outcome };
    }
    if (method === 'POST' && place === 'collections' && action === 'forget') {
      // Each entry stays, without its value but with a new version. If it were deleted, the reads
      // of other devices would never tell them that it is gone.
      for (const { name: item, collection } of [...account.items.values()].filter((one) => one.collection === id))
        store(account, { name: item, collection, changed_at: clock(), forgotten: true });
      account.changes.emit('change');
      return { body: {} };
    }
    return { status: 404, body: {} };
  }

  return {
    answer,
    /** For a test to order a condition, or look at what is kept. */
    change(name: string, patch: Partial<Pick<Account, 'suspended' | 'limitBytes' | 'collections'>>) {
      const account = accountOf(name);
      Object.assign(account, patch);
      account.changes.emit('change');
    },
    // Forgotten entries are still listed, with undefined as their value.
    valuesOf: (name: string) =>
      new Map([...accountOf(name).items.values()].map(({ name: item, value }) => [item, value])),
  };
}

const PLACE = '/v1/sync';

/** Has the cloud for accounts keep settings, too. */
export const syncRoutes =
  ({ answer }: SyncStore): CloudRoutes =>
  ({ method, path, query, body, person }) =>
    path.startsWith(PLACE)
      ? answer({ account: person.id, method, path: `${path.slice(PLACE.length)}?${query.toString()}`, body })
      : undefined;

export type SyncStore = ReturnType<typeof createSyncStore>;
