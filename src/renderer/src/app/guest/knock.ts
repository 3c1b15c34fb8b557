import { apiPath } from '#page/lib/api/urls.ts';
import { becomeGuest } from '#page/lib/guest.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as healthRoutes from '#shared/wire/routes/health.ts';
import { GUEST_HEADER, PIN_HEADER } from '#shared/wire/sharing.ts';

/**
 * `unknown`: without the right PIN. `paused`: after too many wrong ones. `misnamed`: the studio was opened by a name, which
 * any website could have made up. `away`: nobody is there, or shares any more.
 */
export type Answer = 'welcome' | 'unknown' | 'paused' | 'misnamed' | 'away';

const REFUSALS: Partial<Record<number, Answer>> = { 401: 'unknown', 403: 'misnamed', 429: 'paused' };

/** A connection that is lost doesn't say so by itself. */
const PATIENCE_MS = 10_000;

/** Asks to be let in. The PIN goes along once: from then on the browser has a ticket, which no script can read. */
export async function knock(pin?: string | null): Promise<Answer> {
  try {
    const { ok, status, headers } = await fetch(apiPath(addressOf(healthRoutes.read)), {
      headers: pin ? { [PIN_HEADER]: pin } : {},
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    const guest = headers.get(GUEST_HEADER);
    if (guest !== null) becomeGuest(guest);
    return ok ? 'welcome' : (REFUSALS[status] ?? 'away');
  } catch {
    return 'away';
  }
}
