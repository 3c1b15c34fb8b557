import type { IncomingHttpHeaders } from 'node:http';
import { clientIdOf } from './client-id.ts';

export const SESSION_HEADER = 'mcp-session-id';

/** What assistants are waiting for, so that they can change their minds. */
const running = new Map<string, AbortController>();

/** Several windows of one program count their requests alike; only a session tells them apart. */
const keyOf = (headers: IncomingHttpHeaders, id: unknown) =>
  JSON.stringify([headers[SESSION_HEADER] ?? clientIdOf(headers), id]);

/** Does what was asked for until that is cancelled, and then gives nothing. */
export async function untilCancelled<T>(
  headers: IncomingHttpHeaders,
  id: unknown,
  work: (cancelled: AbortSignal) => Promise<T>,
): Promise<T | undefined> {
  const key = keyOf(headers, id);
  const stop = new AbortController();
  running.set(key, stop);
  try {
    return await work(stop.signal);
  } catch (error) {
    if (stop.signal.aborted) return undefined;
    throw error;
  } finally {
    if (running.get(key) === stop) running.delete(key);
  }
}

export const cancelCall = (headers: IncomingHttpHeaders, id: unknown): void => running.get(keyOf(headers, id))?.abort();
