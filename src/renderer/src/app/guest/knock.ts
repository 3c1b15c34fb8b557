import { apiPath } from '#page/lib/api/urls.ts';
import { becomeGuest, GUEST_HEADER } from '#page/lib/guest.ts';

/** `unknown`: without the right PIN. `paused`: after too many wrong ones. `away`: nobody is there, or shares any more. */
export type Answer = 'welcome' | 'unknown' | 'paused' | 'away';

/** Asks to be let in. The PIN goes along once: from then on the browser has a ticket, which no script can read. */
export async function knock(pin?: string | null): Promise<Answer> {
  try {
    const { status, headers } = await fetch(apiPath('/health'), pin ? { headers: { 'X-Kestrane-Pin': pin } } : {});
    const guest = headers.get(GUEST_HEADER);
    if (guest !== null) becomeGuest(guest);
    if (status === 401) return 'unknown';
    return status === 429 ? 'paused' : 'welcome';
  } catch {
    return 'away';
  }
}
