import { jsonObject, requestText } from '#main/network/http-client.ts';
import type { BackendActivity } from '#shared/wire/health.ts';
import type { BackendLink } from './backend-link.ts';

const TIMEOUT_MS = 5000;
const MAX_BYTES = 1_048_576;

/** Undefined when the backend doesn't tell. One on another computer is nothing that this application keeps running. */
export async function readBackendActivity({
  remoteUrl,
  baseUrl,
  requestHeaders,
}: Pick<BackendLink, 'remoteUrl' | 'baseUrl' | 'requestHeaders'>): Promise<BackendActivity | undefined> {
  if (remoteUrl !== null) return { inflight: 0, busy: [], idle_seconds: Number.POSITIVE_INFINITY };
  try {
    const { status, text } = await requestText(new URL(`${baseUrl}/system/activity`), {
      method: 'GET',
      headers: requestHeaders,
      timeoutMs: TIMEOUT_MS,
      maxBytes: MAX_BYTES,
      redirects: 'refuse',
    });
    const { inflight, busy, idle_seconds } = jsonObject<BackendActivity>(text);
    const told = typeof inflight === 'number' && Array.isArray(busy) && typeof idle_seconds === 'number';
    return told && status >= 200 && status < 300 ? { inflight, busy, idle_seconds } : undefined;
  } catch {
    return undefined;
  }
}
