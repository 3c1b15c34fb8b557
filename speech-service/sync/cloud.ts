import { fieldsOf } from '#shared/utils/parse-record.ts';
import type { SyncChoice, SyncChoices } from '#shared/wire/cloud-sync.ts';
import { type ApplicationAddress, askApplication } from '../outside/application.ts';
import { askJson, type ProxyFor } from '../outside/outlet.ts';
import type { CloudCopy } from './ledger.ts';
import { isNews, isOutcome, type Fits } from './sound-answers.ts';

export interface SyncDevice {
  id: string;
  name: string;
  platform: string;
  os_version: string;
  last_seen_at: string;
  choices: SyncChoices;
}

/** What the cloud says of the account with every answer to `read`. */
export interface CloudAccount {
  /** `format` grows with what older applications couldn't read. */
  collections: { name: string; enabled: boolean; format?: number }[];
  usage: { used_bytes: number; limit_bytes: number; collections?: { name: string; bytes: number; items: number }[] };
  devices: SyncDevice[];
}

interface News {
  /** The cloud's clock, in milliseconds. */
  now: number;
  items: CloudCopy[];
  /** Everything up to this version was told. */
  version: number;
  more: boolean;
  account: CloudAccount;
}

export interface SentItem {
  name: string;
  collection: SyncChoice;
  /** The version that the change follows on: the cloud takes it only while that is its newest. */
  base: number;
  changed_at: number;
  value?: unknown;
}

interface Outcome {
  now: number;
  taken: CloudCopy[];
  /** In their place the cloud has something that the sender didn't know of. */
  newer: CloudCopy[];
  /** There was no room for these. */
  full: string[];
}

/** Why the cloud can't be used: the application has no account or another one, or the cloud refuses this device. */
export type CloudFault =
  | 'signed_out'
  | 'other_account'
  | 'device_revoked'
  | 'device_unknown'
  | 'account_suspended'
  | 'offline';

/** For whom something is sent. It never reaches the account of somebody who has signed in since. */
export interface Member {
  account: string;
  device: string;
}

export class CloudError extends Error {
  readonly fault: CloudFault;
  constructor(fault: CloudFault, message: string = fault) {
    super(message);
    this.fault = fault;
  }
}

const REFUSALS = ['device_revoked', 'device_unknown', 'account_suspended'] as const;
/** Longer than the cloud lets anybody wait for news. */
const SILENCE_MS = 45_000;

/** The cloud's store of settings. Each request takes its pass from the application, which alone holds the account. */
export class SettingsCloud {
  readonly #bridge: ApplicationAddress | undefined;
  readonly #proxyFor: ProxyFor;

  constructor(bridge: ApplicationAddress | undefined, proxyFor: ProxyFor) {
    this.#bridge = bridge;
    this.#proxyFor = proxyFor;
  }

  /** Who is signed in. */
  async account(): Promise<string> {
    return (await this.#pass(false)).account;
  }

  /** With `wait`, the cloud answers only once there is news, or after so many seconds. */
  read({ account, device }: Member, since: number, wait: number, signal?: AbortSignal): Promise<News> {
    const query = new URLSearchParams({ device, since: String(since), wait: String(wait) });
    return this.#ask<News>(account, `/items?${query.toString()}`, { fits: isNews, signal });
  }

  write = ({ account, device }: Member, items: readonly SentItem[], signal?: AbortSignal) =>
    this.#ask<Outcome>(account, '/items', { body: { device, items }, fits: isOutcome, signal });

  /** Makes a device known, or tells what has changed of it. */
  register = (account: string, device: Omit<SyncDevice, 'last_seen_at'>) =>
    this.#ask(account, '/devices', { body: device });

  remove = (account: string, id: string) =>
    this.#ask(account, `/devices/${encodeURIComponent(id)}/remove`, { body: {} });

  /** Removes the cloud's copies of a collection; every device keeps its own. */
  forget = ({ account, device }: Member, collection: SyncChoice) =>
    this.#ask(account, `/collections/${collection}/forget`, { body: { device } });

  async #ask<Answer>(account: string, path: string, { body, fits, signal }: Question): Promise<Answer> {
    const askAs = async (pass: Pass) => {
      if (pass.account !== account) throw new CloudError('other_account');
      return await this.#askWith(pass, path, body, signal);
    };
    const first = await askAs(await this.#pass(false, signal));
    const { status, value } = first.status === 401 ? await askAs(await this.#pass(true, signal)) : first;
    if (status === 200) {
      if (fits?.(value) === false) throw new CloudError('offline', 'The cloud gave an answer that makes no sense');
      return value as Answer;
    }
    const { error } = fieldsOf(value);
    const refusal = status === 403 && REFUSALS.find((name) => name === error);
    throw new CloudError(refusal || 'offline', `The cloud answered ${status}`);
  }

  async #askWith({ token, api }: Pass, path: string, body: object | undefined, signal: AbortSignal | undefined) {
    const address = api.replace(/\/+$/, '') + path;
    return await askJson(address, {
      signal,
      silenceMs: SILENCE_MS,
      proxyFor: this.#proxyFor,
      headers: { authorization: `Bearer ${token}`, ...(body && { 'content-type': 'application/json' }) },
      ...(body && { method: 'POST' as const, body: JSON.stringify(body) }),
    });
  }

  async #pass(fresh: boolean, signal?: AbortSignal): Promise<Pass> {
    if (!this.#bridge) throw new CloudError('signed_out');
    const path = `/token${fresh ? '?fresh=1' : ''}`;
    const { status, value } = await askApplication(this.#bridge, path, { signal });
    const { signed_in: signedIn, account_id: account, access_token: token, sync_api: api } = fieldsOf(value);
    if (status === 200 && !signedIn) throw new CloudError('signed_out');
    if (typeof account === 'string' && typeof token === 'string' && typeof api === 'string')
      return { account, token, api };
    throw new CloudError('offline', `The application answered ${status}`);
  }
}

interface Pass {
  account: string;
  token: string;
  api: string;
}

interface Question {
  body?: object;
  fits?: Fits;
  signal?: AbortSignal | undefined;
}
