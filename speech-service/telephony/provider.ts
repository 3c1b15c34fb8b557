import * as v from 'valibot';
import { readSound, sparse } from '#shared/utils/stored.ts';
import type { CallOrder } from '../calls/line.ts';
import type { Environment } from '../outside/environment.ts';
import { askJson } from '../outside/http-client.ts';
import { phrase, say, sayPhrase } from '../texts.ts';

const answered = sparse({ sid: v.string(), message: v.string() });

export interface Account {
  sid: string;
  token: string;
}

/** Where the provider tells what becomes of a call that it was asked for. */
export interface CallAddresses {
  answered: string;
  progress: string;
}

/** So long a phone rings before nobody answers. */
export const RING_SECONDS = 45;
/** So long the provider listens at most whether a voicemail has answered, and waits for its tone. */
export const DETECTION_SECONDS = 30;

/** A server that goes on answering without an end is given up, too. */
const ANSWER_MS = 20_000;

const ACCOUNT_REFUSED = phrase('The phone provider does not accept the Account SID with this Auth Token');

/** The provider's own service, by which calls are ordered and ended. */
export class Provider {
  /** What it has refused last, until somebody saves their account anew. */
  #refused: Account | undefined;
  readonly #address: string;
  readonly #environment: Environment;

  constructor(address: string, environment: Environment) {
    this.#address = address.replace(/\/+$/, '');
    this.#environment = environment;
  }

  hasRefused = ({ sid, token }: Account) => this.#refused?.sid === sid && this.#refused.token === token;

  forgetRefusal() {
    this.#refused = undefined;
  }

  /** Rings somebody, and gives the provider's name for the call. */
  async order(account: Account, { to, from, maxSeconds }: CallOrder, { answered, progress }: CallAddresses) {
    const call = await this.#post(account, 'Calls', [
      ['To', to],
      ['From', from],
      ['Url', answered],
      ['StatusCallback', progress],
      ...['initiated', 'ringing', 'completed'].map((event): [string, string] => ['StatusCallbackEvent', event]),
      // Tells a voicemail from a person, and waits for the tone after which it records.
      ['MachineDetection', 'DetectMessageEnd'],
      ['MachineDetectionTimeout', String(DETECTION_SECONDS)],
      ['Timeout', String(RING_SECONDS)],
      ['TimeLimit', String(maxSeconds)],
    ]);
    if (call.sid === undefined) throw new Error(say('The phone provider gave no answer that could be understood'));
    return call.sid;
  }

  async end(account: Account, sid: string): Promise<void> {
    await this.#post(account, `Calls/${encodeURIComponent(sid)}`, [['Status', 'completed']]);
  }

  async #post(account: Account, what: string, fields: [string, string][]) {
    const { sid, token } = account;
    const address = `${this.#address}/2010-04-01/Accounts/${sid}/${what}.json`;
    const { status, value } = await askJson(address, {
      method: 'POST',
      headers: {
        authorization: `Basic ${Buffer.from(`${sid}:${token}`).toString('base64')}`,
        'content-type': 'application/x-www-form-urlencoded',
      },
      body: new URLSearchParams(fields).toString(),
      signal: AbortSignal.timeout(ANSWER_MS),
      proxyFor: this.#environment.proxyFor,
    }).catch((error: unknown) => {
      throw new Error(say('The phone provider cannot be reached'), { cause: error });
    });
    const answer = readSound(answered, value);
    if (status === 401) {
      this.#refused = account;
      throw new Error(sayPhrase(ACCOUNT_REFUSED), { cause: { status } });
    }
    if (status < 200 || status > 299)
      throw new Error(
        say('The phone provider refused the call: {{reason}}', {
          reason: answer.message?.slice(0, 300) ?? `status ${status}`,
        }),
        { cause: { status } },
      );
    return answer;
  }
}
