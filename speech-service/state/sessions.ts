/*
 * Gives out random tokens and keeps them in memory with the time they run out, so a restart voids
 * them all. A session is had for the master key and holds until its time is up or it is closed. A
 * ticket is bound to one path and spent by the first attempt to redeem it.
 */
import { randomBytes } from 'node:crypto';
import { sameText } from '#node/same-text.ts';

const SESSION_S = 32_400;
const TICKET_S = 60;

const token = (prefix: string) => prefix + randomBytes(32).toString('base64url');

/** Sessions and one-time socket tickets of a service that is locked with a key. */
export class Sessions {
  readonly #sessions = new Map<string, number>();
  readonly #tickets = new Map<string, { path: string; until: number }>();

  open(key: string, masterKey: string) {
    if (!sameText(key, masterKey)) return undefined;
    const session = token('kss_admin_session_');
    this.#sessions.set(session, Date.now() + SESSION_S * 1000);
    return { token: session, expires_in: SESSION_S };
  }

  /**
   * An unknown session counts as one that ran out at 0.
   */
  holds = (session: string) => (this.#sessions.get(session) ?? 0) > Date.now();

  close = (session: string) => void this.#sessions.delete(session);

  ticket(path: string) {
    const ticket = token('kss_ws_ticket_');
    this.#tickets.set(ticket, { path, until: Date.now() + TICKET_S * 1000 });
    return { ticket, expires_in: TICKET_S };
  }

  redeem(ticket: string, path: string) {
    const found = this.#tickets.get(ticket);
    // Gone before the check, so a wrong path or a late attempt spends it too.
    this.#tickets.delete(ticket);
    return found?.path === path && found.until > Date.now();
  }
}
