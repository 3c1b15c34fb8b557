import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { signForm } from '#speech/telephony/signature.ts';
import { Phone } from './phone.ts';

/** What the person at a phone does, by the last digit of its number. */
const MANNERS = [
  'answers',
  'busy',
  'no-answer',
  'failed',
  'voicemail',
  'interrupts',
  'hangs up',
  'breaks off',
] as const;
export type Manner = (typeof MANNERS)[number];

const DOES: Readonly<Record<Manner, string>> = {
  answers: 'answers',
  busy: 'is on the phone',
  'no-answer': 'doesn’t answer',
  failed: 'can’t be reached',
  voicemail: 'has a voicemail',
  interrupts: 'interrupts',
  'hangs up': 'hangs up',
  'breaks off': 'has a bad connection',
};
const OWN_NUMBER = '+15550100100';

/** A number that behaves so. */
export const numberOf = (manner: Manner) => `+1555010020${MANNERS.indexOf(manner)}`;
const mannerOf = (number: string) => MANNERS[Number(number.at(-1))] ?? 'answers';

export interface NetworkOptions {
  /** Where the person's tunnel leads to. */
  gateway: number;
  /** What people say, one thing after each that they have heard, as samples at 8,000 Hz. Asked for when they pick up. */
  says?: () => readonly Int16Array[] | Promise<readonly Int16Array[]>;
  /** How many things they hear before the first of these. */
  hears?: number;
  /** How much faster than usual time passes on the line. */
  speed?: number;
  ringMs?: number;
}

const newSid = (kind: 'CA' | 'MZ') => kind + randomBytes(16).toString('hex');

/** A telephone provider on this machine: takes orders for calls, calls the speech service back, and plays the people. */
export class TelephoneNetwork {
  /** The same at every start, for whoever has saved them. */
  readonly account = `AC${'0123456789abcdef'.repeat(2)}`;
  readonly token = 'fedcba9876543210'.repeat(2);
  /** What the tunnel's address is out there. */
  readonly tunnel = 'https://calls.quill.example';
  /** While it isn't, phones ring and the speech service hears nothing of it. */
  isTunnelUp = true;
  /** While it is, calls are begun and the answer to their order never comes. */
  isMute = false;
  /** So many times ending a call fails. */
  failures = 0;
  readonly phones: Phone[] = [];
  /** Every call that was ordered, with its fields. */
  readonly orders: Record<string, string>[] = [];
  readonly #options: Required<NetworkOptions>;
  readonly #server = createServer((request, response) => void this.#serve(request, response));

  private constructor(options: NetworkOptions) {
    this.#options = { says: () => [], hears: 1, speed: 1, ringMs: 50, ...options };
  }

  static async start(options: NetworkOptions): Promise<TelephoneNetwork> {
    const network = new TelephoneNetwork(options);
    network.#server.listen(0, '127.0.0.1');
    await once(network.#server, 'listening');
    return network;
  }

  get gateway(): number {
    return this.#options.gateway;
  }

  get url(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  /** Has the speech service take this for its provider. */
  get env(): Record<string, string> {
    return { KESTRANE_TELEPHONY_URL: this.url, KESTRANE_CALLS_PORT: String(this.#options.gateway) };
  }

  close(): void {
    for (const phone of this.phones) phone.breakOff();
    this.#server.close();
    this.#server.closeAllConnections();
  }

  /** Sends a request about a call through the tunnel, signed unless it says otherwise. */
  async send(path: string, fields: Record<string, string>, token = this.token): Promise<Response> {
    const form = new URLSearchParams({ AccountSid: this.account, ...fields });
    return await fetch(`http://127.0.0.1:${this.#options.gateway}${path}`, {
      method: 'POST',
      headers: { 'x-twilio-signature': signForm(this.tunnel + path, form, token) },
      body: form,
    });
  }

  /** Somebody phones the number of the service. */
  async phone(from = '+15550100177', manner: Manner = 'answers'): Promise<Phone> {
    const phone = this.#newPhone(from, manner);
    const answer = await this.send('/voice', { CallSid: phone.sid, From: from, CallStatus: 'ringing' });
    phone.obey(answer.ok ? await answer.text() : '');
    return phone;
  }

  #newPhone(number: string, manner: Manner) {
    const phone = new Phone({ ...this.#options, sid: newSid('CA'), stream: newSid('MZ'), number, manner });
    this.phones.push(phone);
    return phone;
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    let text = '';
    for await (const piece of request.setEncoding('utf8')) text += piece;
    if (request.method === 'GET')
      return void response.writeHead(200, { 'content-type': 'text/html' }).end(this.#page());
    if (request.url === '/phone') {
      void this.phone().catch(() => {});
      return void response.writeHead(303, { location: '/' }).end();
    }
    const reply = (status: number, body: object) =>
      void response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
    const pass = `Basic ${Buffer.from(`${this.account}:${this.token}`).toString('base64')}`;
    if (request.headers.authorization !== pass) return reply(401, { code: 20003, message: 'Authenticate' });
    const fields = new URLSearchParams(text);
    const path = request.url?.split(`/2010-04-01/Accounts/${this.account}/`)[1];
    if (path === 'Calls.json') {
      const answer = this.#order(fields);
      return this.isMute ? undefined : reply(...answer);
    }
    if (this.failures-- > 0) return reply(503, { message: 'Service unavailable' });
    const phone = this.phones.find(({ sid }) => path === `Calls/${sid}.json`);
    if (!phone || fields.get('Status') !== 'completed') return reply(404, { code: 20404, message: 'Not found' });
    phone.hangUp();
    reply(200, { sid: phone.sid, status: 'completed' });
  }

  /** For whoever tries it out: what to enter in the studio, and a button by which somebody phones. */
  #page() {
    const facts = {
      'Account SID': this.account,
      'Auth Token': this.token,
      'Public tunnel URL': this.tunnel,
      'Your number': OWN_NUMBER,
      ...Object.fromEntries(MANNERS.map((manner) => [`Somebody who ${DOES[manner]}`, numberOf(manner)])),
    };
    const rows = Object.entries(facts).map(([name, value]) => `<tr><th>${name}<td><code>${value}</code>`);
    return `<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>Telephone network</title>
<style>body{font:16px system-ui;max-width:45rem;margin:2rem auto}th{text-align:left;font-weight:400;padding-right:1rem}</style>
<h1>Telephone network</h1><table>${rows.join('')}</table><form method="post" action="/phone"><button>Phone the studio</button></form></html>`;
  }

  #order(fields: URLSearchParams): [number, object] {
    const to = fields.get('To') ?? '';
    if (!to.startsWith('+1555'))
      return [400, { code: 21211, message: `The 'To' number ${to} is not a valid phone number.` }];
    this.orders.push(Object.fromEntries(fields));
    const phone = this.#newPhone(to, mannerOf(to));
    // When the speech service is gone, so is the call.
    this.#ring(phone, fields).catch(() => phone.hangUp());
    return [201, { sid: phone.sid, status: 'queued' }];
  }

  async #ring(phone: Phone, fields: URLSearchParams) {
    if (!this.isTunnelUp) return;
    const tell = (address: string, more: Record<string, string>) =>
      this.send(fields.get(address)!.slice(this.tunnel.length), { CallSid: phone.sid, To: phone.number, ...more });
    const follow = (status: string) => tell('StatusCallback', { CallStatus: status });
    await follow('initiated');
    await follow('ringing');
    await Promise.race([wait(this.#options.ringMs), phone.over]);
    const { manner } = phone;
    if (manner === 'busy' || manner === 'no-answer' || manner === 'failed') phone.hangUp();
    else if (!phone.isOver) {
      const by = manner === 'voicemail' ? 'machine_end_beep' : 'human';
      const answer = await tell('Url', { CallStatus: 'in-progress', AnsweredBy: by });
      phone.obey(await answer.text());
    }
    await phone.over;
    await follow(phone.hadSound ? 'completed' : manner === 'answers' ? 'canceled' : manner);
  }
}
