import { randomUUID } from 'node:crypto';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { growing, ifSound, usually } from '#shared/utils/stored.ts';
import {
  syncChoices,
  type CloudSyncStatus,
  type SyncChoice,
  type SyncChoices,
  type SyncedDevice,
  type SyncNews,
} from '#shared/wire/cloud-sync.ts';
import { systemName } from '../machine/system-name.ts';
import { Refusal } from '../refusal.ts';
import { plainWords, say } from '../texts.ts';
import { CloudError, type CloudFault, type Member, type SettingsCloud } from './cloud.ts';
import {
  confirmRemovals,
  confirmSent,
  drop,
  heldRemovals,
  holdRemovals,
  meet,
  newsSince,
  keptLedger,
  pendingOf,
  receive,
  write,
  type CloudCopy,
  type Entry,
  type Ledger,
} from './ledger.ts';
import type { CloudAccount, SyncDevice } from './sound-answers.ts';
import { keyOfEntry, keysOf, listsOf, syncedKey } from './synced-keys.ts';

/** Whatever is missing begins as it does where sync was never set up. */
const state = growing({
  ...keptLedger.entries,
  /** Whose settings these are. Nobody else's are ever mixed with them. */
  account: usually(v.string(), ''),
  /** Empty until sync is set up on this device. */
  device: usually(v.string(), ''),
  choices: usually(growing({ settings: v.boolean(), shortcuts: v.boolean(), favorites: v.boolean() }), {
    settings: true,
    shortcuts: false,
    favorites: false,
  }),
  /** Everything in the cloud up to this version is known. */
  version: usually(v.number(), 0),
  /** How far the cloud's clock is ahead of this device's. */
  clockLead: usually(v.number(), 0),
  /** The cloud hasn't heard of the present choices yet. */
  untold: ifSound(v.literal(true)),
  /** The cloud has refused this device. */
  stopped: ifSound(v.picklist(['device_revoked', 'account_suspended'])),
});
type State = v.InferOutput<typeof state>;

const NOTHING = v.parse(state, {});

const UNKNOWN_ACCOUNT: CloudAccount = { collections: [], usage: { used_bytes: 0, limit_bytes: 0 }, devices: [] };

/** What comes together, like a reset of all settings, is judged together. */
const REST_MS = 300;
const NEWS_WAIT_S = 25;
const RETRY_MS = { first: 1000, last: 60_000 };
const PLATFORMS: Readonly<Record<string, string>> = { darwin: 'macos', win32: 'windows' };
/** What this version can read of each collection. */
const FORMAT = 1;
const MOST_ITEMS = 100;
const MOST_CONFLICTS = 5;
/** The way of an answer takes about as long. */
const CLOCK_PRECISION_MS = 100;

export interface SyncOptions {
  dataDir: string;
  cloud: SettingsCloud;
  /** For two devices in one test. */
  clock?: () => number;
  deviceName?: string;
}

/**
 * Keeps the settings of this device and the cloud's the same. What the pages write is kept here first and goes on as
 * soon as the cloud can be reached; what other devices write waits here until a page asks.
 */
export class SettingsSync {
  readonly #file: JsonFile<State>;
  readonly #cloud: SettingsCloud;
  readonly #clock: () => number;
  readonly #deviceName: string;
  #account = UNKNOWN_ACCOUNT;
  #offline = false;
  #full = false;
  #conflicts: { keys: string[] }[] = [];
  #running: { end: AbortController; ended: Promise<void> } | undefined;
  /** A device whose setup was cut off: the next try goes on with it. */
  #joining: Member | undefined;
  /** Ends whatever the round waits for. */
  #pause = new AbortController();

  constructor({ dataDir, cloud, clock = Date.now, deviceName = hostname() }: SyncOptions) {
    this.#file = new JsonFile(join(dataDir, 'cloud-sync.json'), NOTHING, state, {
      holds: null,
      mode: 0o600,
    });
    this.#cloud = cloud;
    this.#clock = clock;
    this.#deviceName = deviceName;
  }

  get #state(): State {
    return this.#file.value;
  }

  get status(): CloudSyncStatus {
    const { account, device, choices, stopped } = this.#state;
    const { collections, usage, devices } = this.#account;
    const held = heldRemovals(this.#state);
    return {
      enabled: device !== '',
      account_id: account,
      device_id: device,
      choices,
      collections: collections.map(({ name, enabled }) => ({ name, enabled })),
      usage,
      status: {
        ...(stopped && { stopped }),
        storage_full: this.#full,
        offline: this.#offline,
        pending_mass_delete: held > 0 ? { count: held } : undefined,
        conflicts: this.#conflicts,
        paused: Object.fromEntries(collections.map(({ name, enabled }) => [name, !enabled])),
        needs_update: collections.filter(({ format = FORMAT }) => format > FORMAT).map(({ name }) => name),
      },
      other_devices: devices
        .filter((other) => other.id !== device && syncChoices.some((name) => other.choices[name] !== choices[name]))
        .map(({ id }) => ({ device_id: id })),
    };
  }

  get devices(): SyncedDevice[] {
    return this.#account.devices.map((device) => ({ ...device, current: device.id === this.#state.device }));
  }

  /** The application says that there is an account to synchronise with; the cloud has the last word. */
  start(): void {
    if (this.#running || this.#state.device === '' || this.#state.stopped === 'device_revoked') return;
    const end = new AbortController();
    const running = { end, ended: this.#run(end.signal) };
    this.#running = running;
    void running.ended.then(() => {
      if (this.#running === running) this.#running = undefined;
    });
  }

  async stop(): Promise<void> {
    const running = this.#running;
    this.#running = undefined;
    this.#leave();
    running?.end.abort();
    await running?.ended;
  }

  /** Whoever comes next hears nothing of the account; what this device shares waits for its person. */
  #leave(): void {
    this.#account = UNKNOWN_ACCOUNT;
    this.#offline = false;
    this.#full = false;
    this.#conflicts = [];
  }

  /** Ask the cloud now, whatever is waited for. */
  hurry(): void {
    this.start();
    this.#pause.abort();
  }

  /** Sets this device up. What the cloud has is here when it ends. */
  async turnOn(choices: SyncChoices, newDevice: boolean): Promise<void> {
    let account = '';
    await refusing(async () => (account = await this.#cloud.account()));
    const isSetUp = this.#state.device !== '' && this.#state.account === account;
    if (isSetUp && !newDevice) return await this.choose(choices);
    await this.stop();
    if (this.#joining?.account !== account) this.#joining = { account, device: randomUUID() };
    const member = this.#joining;
    await refusing(async () => {
      await this.#cloud.register(account, this.#describe(member.device, choices));
      await this.#file.change(({ seq }) => ({ ...NOTHING, seq: seq + 1, choices, unmet: listsOf(syncChoices) }));
      let isMore = true;
      while (isMore) isMore = await this.#read(member, 0);
    });
    // Only now do the pages begin: what they have would else count as newer than what the cloud has.
    await this.#file.change((state) => ({ ...state, ...member }));
    this.#joining = undefined;
    this.start();
  }

  /** `removed`: the cloud gives up its copies of these. */
  async choose(choices: SyncChoices, removed: readonly SyncChoice[] = []): Promise<void> {
    const { choices: before } = this.#state;
    await refusing(async () => {
      for (const choice of removed) await this.#cloud.forget(this.#state, choice);
    });
    const added = syncChoices.filter((choice) => choices[choice] && !before[choice]);
    const isGone = (key: string, { forgotten }: Entry) => {
      const { choice } = syncedKey(key)!;
      return removed.includes(choice) || (forgotten && added.includes(choice)) === true;
    };
    await this.#file.change((state) => ({
      ...state,
      ...drop(state, isGone),
      choices,
      untold: true,
      unmet: [...new Set([...state.unmet, ...listsOf(added)])],
    }));
    this.hurry();
  }

  async chooseLike(id: string): Promise<void> {
    const device = this.#account.devices.find((other) => other.id === id);
    if (!device) throw new Refusal(404, say('Device not found'));
    await this.choose(device.choices);
  }

  async removeDevice(id: string): Promise<void> {
    await refusing(() => this.#cloud.remove(this.#state.account, id));
    const devices = this.#account.devices.filter((device) => device.id !== id);
    this.#account = { ...this.#account, devices };
  }

  async confirmRemovals(): Promise<void> {
    await this.#change(confirmRemovals);
    this.hurry();
  }

  get keys() {
    return keysOf(this.#state.choices);
  }

  /** What a page that knows everything up to a number has to hear. */
  async newsSince(since: number): Promise<SyncNews> {
    if (since > 0) await this.#change(meet);
    return { values: newsSince(this.#state, this.keys.keys, since), seq: this.#state.seq };
  }

  /** `age`: how long ago, in milliseconds, it was changed in the page. */
  async write(key: string, value: unknown, seenSeq: number, age: number): Promise<void> {
    const choice = syncedKey(key)?.choice;
    if (!choice || !this.#state.choices[choice] || this.#state.device === '')
      throw new Refusal(409, say('{{key}} is not synchronised', { key }));
    const at = this.#now() - Math.max(0, age);
    let refused = false;
    await this.#change((ledger) => {
      const written = write(ledger, key, value, { seenSeq, at });
      refused = written.refused;
      return written.ledger;
    });
    if (refused) throw new Refusal(409, say('Another device has changed this since'));
    this.#conflicts = this.#conflicts.filter(({ keys }) => !keys.includes(key));
    this.#pause.abort();
  }

  #now = () => this.#clock() + this.#state.clockLead;

  #isOpen = (choice: SyncChoice) =>
    this.#account.collections.every(
      ({ name, enabled, format = FORMAT }) => name !== choice || (enabled && format <= FORMAT),
    );

  #change = (edit: (ledger: Ledger) => Ledger) =>
    this.#file.change((state) => {
      const ledger = edit(state);
      return ledger === state ? state : { ...state, ...ledger };
    });

  #describe = (id: string, choices: SyncChoices): Omit<SyncDevice, 'last_seen_at'> => ({
    id,
    name: this.#deviceName,
    platform: PLATFORMS[process.platform] ?? process.platform,
    os_version: systemName(),
    choices,
  });

  async #run(signal: AbortSignal): Promise<void> {
    let retryMs = RETRY_MS.first;
    while (!signal.aborted) {
      let pause = signal;
      try {
        await sleep(REST_MS, undefined, { signal });
        this.#pause = new AbortController();
        pause = AbortSignal.any([signal, this.#pause.signal]);
        if (this.#state.untold) await this.#tellChoices(signal);
        const isAllSent = await this.#send(signal);
        await this.#read(this.#state, isAllSent ? NEWS_WAIT_S : 0, pause);
        this.#offline = false;
        retryMs = RETRY_MS.first;
        if (this.#state.stopped) await this.#file.change((state) => ({ ...state, stopped: undefined }));
      } catch (error) {
        if (signal.aborted) return;
        if (pause.aborted) continue;
        if (await this.#isOver(error)) return;
        await sleep(retryMs, undefined, { signal: pause }).catch(() => {});
        retryMs = Math.min(2 * retryMs, RETRY_MS.last);
      }
    }
  }

  async #tellChoices(signal: AbortSignal): Promise<void> {
    // To describe a device that the cloud no longer knows would set it up again, and nobody has asked for that.
    await this.#read(this.#state, 0, signal);
    const { account, device, choices } = this.#state;
    await this.#cloud.register(account, this.#describe(device, choices));
    await this.#file.change((state) => (state.choices === choices ? { ...state, untold: undefined } : state));
  }

  /** Whether the cloud wants no more of this device. */
  async #isOver(error: unknown): Promise<boolean> {
    const fault: CloudFault = error instanceof CloudError ? error.fault : 'offline';
    const isForgotten = fault === 'device_unknown' || fault === 'other_account';
    const isOver = isForgotten || fault === 'signed_out' || fault === 'device_revoked';
    if (isOver) this.#leave();
    this.#offline = fault === 'offline';
    await this.#file
      .change((state) => {
        if (isForgotten) return { ...NOTHING, seq: state.seq };
        return fault === 'device_revoked' || fault === 'account_suspended' ? { ...state, stopped: fault } : state;
      })
      // On a full disk the next answer of the cloud says it again.
      .catch(() => undefined);
    return isOver;
  }

  /** False when there is more to send at once. */
  async #send(signal: AbortSignal): Promise<boolean> {
    await this.#change(holdRemovals);
    const isWanted = (key: string) => {
      const { choice } = syncedKey(key)!;
      return this.#state.choices[choice] && this.#isOpen(choice);
    };
    // Removals make room for the others.
    const pending = pendingOf(this.#state, isWanted).toSorted(
      ([, one], [, other]) => Number(one.value !== undefined) - Number(other.value !== undefined),
    );
    const sent = pending.slice(0, MOST_ITEMS);
    if (sent.length === 0) {
      this.#full = false;
      return true;
    }
    const items = sent.map(([name, { value, changedAt, version }]) => ({
      name,
      collection: syncedKey(keyOfEntry(name))!.choice,
      base: version,
      changed_at: changedAt,
      value,
    }));
    const { now, taken, newer, full } = await this.#cloud.write(this.#state, items, signal);
    this.#full = full.length > 0;
    await this.#change((ledger) => confirmSent(ledger, sent, taken));
    await this.#receive(newer, now, this.#state.version);
    return newer.length === 0 && (pending.length === sent.length || this.#full);
  }

  /** Whether there is more to read. */
  async #read(member: Member, wait: number, signal?: AbortSignal): Promise<boolean> {
    const { now, items, version, more, account } = await this.#cloud.read(member, this.#state.version, wait, signal);
    // Of an account that was left meanwhile nothing is kept.
    signal?.throwIfAborted();
    this.#account = account;
    await this.#receive(items, now, version);
    return more;
  }

  async #receive(copies: readonly CloudCopy[], now: number, version: number): Promise<void> {
    const clockLead = now - this.#clock();
    let overruled: string[] = [];
    await this.#file.change((state) => {
      const isSameClock = Math.abs(clockLead - state.clockLead) < CLOCK_PRECISION_MS;
      if (copies.length === 0 && version === state.version && isSameClock) return state;
      const received = copies.length > 0 ? receive(state, copies) : { ledger: state, overruled };
      overruled = received.overruled;
      return { ...state, ...received.ledger, version, clockLead };
    });
    if (overruled.length > 0) this.#conflicts = [...this.#conflicts, { keys: overruled }].slice(-MOST_CONFLICTS);
  }
}

/** What the cloud refuses or can't be reached for is the caller's failure. */
async function refusing(work: () => Promise<unknown>): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (error instanceof CloudError && error.fault === 'signed_out') throw new Refusal(409, say('There is no account'));
    const text = say('The cloud cannot be used now: {{reason}}', { reason: plainWords(error) });
    throw new Refusal(502, text, {}, { cause: error });
  }
}
