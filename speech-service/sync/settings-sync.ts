import { randomUUID } from 'node:crypto';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { JsonFile } from '#node/files/json-file.ts';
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
  holdRemovals,
  meet,
  newsSince,
  pendingOf,
  receive,
  write,
  type CloudCopy,
  type Entry,
  type Ledger,
} from './ledger.ts';
import type { SyncDevice } from './sound-answers.ts';
import { NOT_SET_UP, syncState, type SyncState } from './sync-state.ts';
import { isOpen, statusOf, unknownStanding } from './sync-status.ts';
import { keyOfEntry, keysOf, listsOf, syncedKey } from './synced-keys.ts';

/** What comes together, like a reset of all settings, is judged together. */
const REST_MS = 300;
const NEWS_WAIT_S = 25;
const RETRY_MS = { first: 1000, last: 60_000 };
const PLATFORMS: Readonly<Record<string, string>> = { darwin: 'macos', win32: 'windows' };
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
  readonly #file: JsonFile<SyncState>;
  readonly #cloud: SettingsCloud;
  readonly #clock: () => number;
  readonly #deviceName: string;
  #standing = unknownStanding();
  #running: { end: AbortController; ended: Promise<void> } | undefined;
  /** A device whose setup was cut off: the next try goes on with it. */
  #joining: Member | undefined;
  /** Ends whatever the round waits for. */
  #pause = new AbortController();

  constructor({ dataDir, cloud, clock = Date.now, deviceName = hostname() }: SyncOptions) {
    this.#file = new JsonFile(join(dataDir, 'cloud-sync.json'), NOT_SET_UP, syncState, {
      holds: null,
      mode: 0o600,
    });
    this.#cloud = cloud;
    this.#clock = clock;
    this.#deviceName = deviceName;
  }

  get #state(): SyncState {
    return this.#file.value;
  }

  get status(): CloudSyncStatus {
    return statusOf(this.#state, this.#standing);
  }

  get devices(): SyncedDevice[] {
    return this.#standing.account.devices.map((device) => ({ ...device, current: device.id === this.#state.device }));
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
    // Whoever comes next hears nothing of the account; what this device shares waits for its person.
    this.#standing = unknownStanding();
    running?.end.abort();
    await running?.ended;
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
      await this.#file.change(({ seq }) => ({ ...NOT_SET_UP, seq: seq + 1, choices, unmet: listsOf(syncChoices) }));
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
    const device = this.#standing.account.devices.find((other) => other.id === id);
    if (!device) throw new Refusal(404, say('Device not found'));
    await this.choose(device.choices);
  }

  async removeDevice(id: string): Promise<void> {
    await refusing(() => this.#cloud.remove(this.#state.account, id));
    const { account } = this.#standing;
    this.#standing.account = { ...account, devices: account.devices.filter((device) => device.id !== id) };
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
    this.#standing.conflicts = this.#standing.conflicts.filter(({ keys }) => !keys.includes(key));
    this.#pause.abort();
  }

  #now = () => this.#clock() + this.#state.clockLead;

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
        this.#standing.offline = false;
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
    if (isOver) this.#standing = unknownStanding();
    this.#standing.offline = fault === 'offline';
    await this.#file
      .change((state) => {
        if (isForgotten) return { ...NOT_SET_UP, seq: state.seq };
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
      return this.#state.choices[choice] && isOpen(this.#standing, choice);
    };
    // Removals make room for the others.
    const pending = pendingOf(this.#state, isWanted).toSorted(
      ([, one], [, other]) => Number(one.value !== undefined) - Number(other.value !== undefined),
    );
    const sent = pending.slice(0, MOST_ITEMS);
    if (sent.length === 0) {
      this.#standing.full = false;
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
    this.#standing.full = full.length > 0;
    await this.#change((ledger) => confirmSent(ledger, sent, taken));
    await this.#receive(newer, now, this.#state.version);
    return newer.length === 0 && (pending.length === sent.length || this.#standing.full);
  }

  /** Whether there is more to read. */
  async #read(member: Member, wait: number, signal?: AbortSignal): Promise<boolean> {
    const { now, items, version, more, account } = await this.#cloud.read(member, this.#state.version, wait, signal);
    // Of an account that was left meanwhile nothing is kept.
    signal?.throwIfAborted();
    this.#standing.account = account;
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
    if (overruled.length > 0)
      this.#standing.conflicts = [...this.#standing.conflicts, { keys: overruled }].slice(-MOST_CONFLICTS);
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
