import * as v from 'valibot';
import { readSound, sparse } from '#shared/utils/stored.ts';
import type { SyncChoice } from '#shared/wire/cloud-sync.ts';
import { type ApplicationAddress, askApplication } from '../outside/application.ts';
import { askJson, type ProxyFor } from '../outside/http-client.ts';
import { say } from '../texts.ts';
import { news, outcome, type SyncDevice } from './sound-answers.ts';

export interface SentItem {
  name: string;
  collection: SyncChoice;
  /** The version that the change follows on: the cloud takes it only while that is its newest. */
  base: number;
  changed_at: number;
  value?: unknown;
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
  constructor(fault: CloudFault, message: string = fault, options?: ErrorOptions) {
    super(message, options);
    this.fault = fault;
  }
}

const refusal = v.object({ error: v.picklist(['device_revoked', 'device_unknown', 'account_suspended']) });
/** Of the application: whether somebody is signed in, and the pass to the cloud. */
const lent = sparse({
  signed_in: v.boolean(),
  account_id: v.string(),
  access_token: v.string(),
  sync_api: v.string(),
});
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
  read({ account, device }: Member, since: number, wait: number, signal?: AbortSignal) {
    const query = new URLSearchParams({ device, since: String(since), wait: String(wait) });
    return this.#ask(account, `/items?${query.toString()}`, news, { signal });
  }

  write = ({ account, device }: Member, items: readonly SentItem[], signal?: AbortSignal) =>
    this.#ask(account, '/items', outcome, { body: { device, items }, signal });

  /** Makes a device known, or tells what has changed of it. */
  register = (account: string, device: Omit<SyncDevice, 'last_seen_at'>) =>
    this.#ask(account, '/devices', v.unknown(), { body: device });

  remove = (account: string, id: string) =>
    this.#ask(account, `/devices/${encodeURIComponent(id)}/remove`, v.unknown(), { body: {} });

  /** Removes the cloud's copies of a collection; every device keeps its own. */
  forget = ({ account, device }: Member, collection: SyncChoice) =>
    this.#ask(account, `/collections/${collection}/forget`, v.unknown(), { body: { device } });

  async #ask<Answer>(
    account: string,
    path: string,
    answer: v.GenericSchema<unknown, Answer>,
    { body, signal }: Question,
  ): Promise<Answer> {
    const askAs = async (pass: Pass) => {
      if (pass.account !== account) throw new CloudError('other_account');
      return await this.#askWith(pass, path, body, signal);
    };
    const first = await askAs(await this.#pass(false, signal));
    const { status, value } = first.status === 401 ? await askAs(await this.#pass(true, signal)) : first;
    if (status === 200) {
      const { success, output } = v.safeParse(answer, value);
      if (!success) throw new CloudError('offline', say('The cloud gave an answer that makes no sense'));
      return output;
    }
    const isRefusal = status === 403 && v.is(refusal, value);
    const text = say('The cloud answered {{status}}', { status });
    throw new CloudError(isRefusal ? value.error : 'offline', text, { cause: { status } });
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
    const { signed_in: signedIn, account_id: account, access_token: token, sync_api: api } = readSound(lent, value);
    if (status === 200 && !signedIn) throw new CloudError('signed_out');
    if (account !== undefined && token !== undefined && api !== undefined) return { account, token, api };
    throw new CloudError('offline', say('The application answered {{status}}', { status }), { cause: { status } });
  }
}

interface Pass {
  account: string;
  token: string;
  api: string;
}

interface Question {
  body?: object;
  signal?: AbortSignal | undefined;
}
