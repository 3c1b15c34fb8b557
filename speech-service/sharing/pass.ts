import { randomBytes, randomInt } from 'node:crypto';
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { sameText } from '#node/same-text.ts';
import { PIN_HEADER } from '#shared/wire/sharing.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

const COOKIE = 'ondrelle_guest';

/** After so many different wrong PINs a device has to wait. */
const FREE_GUESSES = 10;
const PAUSE_MS = 15 * 60_000;
/** A person hardly notices it. */
const SLOW_MS = 1000;

type Caller = Pick<IncomingMessage, 'headers'> & { socket: Pick<Socket, 'remoteAddress'> };

/** The private network's program calls from this computer, and names last for whom. */
function addressOf({ headers, socket: { remoteAddress = '' } }: Caller) {
  const others = headers['x-forwarded-for']?.toString().split(',').at(-1)?.trim();
  return remoteAddress === '127.0.0.1' && others ? others : remoteAddress;
}

/** Who knows the PIN gets a ticket, which is good until the sharing ends. Each sharing has its own of both. */
export class Pass {
  readonly pin = String(randomInt(1_000_000)).padStart(6, '0');
  readonly #ticket = randomBytes(32).toString('base64url');
  /**
   * Wrong PINs by the address that they came from, so that nobody keeps others out. Forgotten once no new one has come for
   * the length of a pause. A device that keeps on with an old PIN is no guess after the first time.
   */
  readonly #wrong = new Map<string, { pins: Set<string>; until: number }>();

  /** No script reads it, no other site can have it sent, and it ends with the browser. */
  readonly cookie = `${COOKIE}=${this.#ticket}; Path=/; HttpOnly; SameSite=Strict`;

  holds({ cookie = '' }: IncomingHttpHeaders) {
    const tickets = cookie.split(';').map((part) => part.trim().split('='));
    return tickets.some(([name, value = '']) => name === COOKIE && sameText(value, this.#ticket));
  }

  /** Refuses whoever has neither a ticket nor the PIN. Gives true when the PIN has just earned one. */
  async admit(request: Caller): Promise<boolean> {
    const { headers } = request;
    if (this.holds(headers)) return false;
    const pin = headers[PIN_HEADER]?.toString();
    if (!pin) throw new Refusal(401, say('Enter the PIN that Ondrelle shows on the other computer'));
    const address = addressOf(request);
    const pins = this.#wrongFrom(address);
    if (pins.size >= FREE_GUESSES)
      throw new Refusal(429, say('Too many wrong PINs. Wait 15 minutes, or turn sharing off and on for another PIN'));
    if (sameText(pin, this.pin)) return true;
    if (!pins.has(pin)) this.#wrong.set(address, { pins: pins.add(pin), until: Date.now() + PAUSE_MS });
    await wait(SLOW_MS);
    throw new Refusal(401, say('This is not the PIN'));
  }

  #wrongFrom(address: string) {
    for (const [from, { until }] of this.#wrong) if (until <= Date.now()) this.#wrong.delete(from);
    return this.#wrong.get(address)?.pins ?? new Set<string>();
  }
}
