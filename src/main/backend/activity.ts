/*
 * Asks the backend how busy it is and passes the answer on only once its shape has been checked.
 */
import type { BackendActivity } from '#shared/wire/health.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { askBackend } from './ask-backend.ts';
import type { BackendLink } from './backend-link.ts';

const TIMEOUT_MS = 5000;

/** Undefined when the backend doesn't tell. One on another computer is nothing that this application keeps running. */
export async function readBackendActivity(
  link: Pick<BackendLink, 'remoteUrl' | 'baseUrl' | 'requestHeaders'>,
): Promise<BackendActivity | undefined> {
  // No request goes out here, and infinite idle time exceeds any finite limit.
  if (link.remoteUrl !== null) return { inflight: 0, busy: [], idle_seconds: Number.POSITIVE_INFINITY };
  try {
    const { ok, fields } = await askBackend(link, systemRoutes.activity, { timeoutMs: TIMEOUT_MS });
    const { inflight, busy, idle_seconds } = fields;
    // The fields are unchecked JSON: an answer without `idle_seconds` gives undefined, even with
    // status 200.
    const told = typeof inflight === 'number' && Array.isArray(busy) && typeof idle_seconds === 'number';
    return told && ok ? { inflight, busy, idle_seconds } : undefined;
  } catch {
    // A request that throws ends like an unusable answer, so callers can't tell them apart.
    return undefined;
  }
}
