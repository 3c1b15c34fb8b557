import { randomBytes, randomInt } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { Refusal } from '../refusal.ts';
import { isSameKey } from '../state/sessions.ts';

const COOKIE = 'ondrelle_guest';
const PIN_HEADER = 'x-kestrane-pin';

/** After so many different wrong PINs each further one costs a long pause. */
const FREE_GUESSES = 10;
const PAUSE_MS = 15 * 60_000;
/** A person hardly notices it. */
const SLOW_MS = 1000;

/** Who knows the PIN gets a ticket, which is good until the sharing ends. Each sharing has its own of both. */
export class Pass {
  readonly pin = String(randomInt(1_000_000)).padStart(6, '0');
  readonly #ticket = randomBytes(32).toString('base64url');
  /** A device that keeps on with an old PIN is no guess after the first time. */
  readonly #wrong = new Set<string>();
  #pausedUntil = 0;

  /** No script reads it, no other site can have it sent, and it ends with the browser. */
  readonly cookie = `${COOKIE}=${this.#ticket}; Path=/; HttpOnly; SameSite=Strict`;

  holds({ cookie = '' }: IncomingHttpHeaders) {
    const tickets = cookie.split(';').map((part) => part.trim().split('='));
    return tickets.some(([name, value = '']) => name === COOKIE && isSameKey(value, this.#ticket));
  }

  /** Refuses whoever has neither a ticket nor the PIN. Gives true when the PIN has just earned one. */
  async admit(headers: IncomingHttpHeaders): Promise<boolean> {
    if (this.holds(headers)) return false;
    const pin = headers[PIN_HEADER]?.toString();
    if (!pin) throw new Refusal(401, 'Enter the PIN that Ondrelle shows on the other computer');
    if (Date.now() < this.#pausedUntil)
      throw new Refusal(429, 'Too many wrong PINs. Wait 15 minutes, or turn sharing off and on for another PIN');
    if (isSameKey(pin, this.pin)) return true;
    if (!this.#wrong.has(pin)) {
      if (this.#wrong.size < FREE_GUESSES) this.#wrong.add(pin);
      if (this.#wrong.size >= FREE_GUESSES) this.#pausedUntil = Date.now() + PAUSE_MS;
    }
    await wait(SLOW_MS);
    throw new Refusal(401, 'This is not the PIN');
  }
}
