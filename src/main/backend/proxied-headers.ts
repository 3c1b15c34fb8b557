import type { IncomingHttpHeaders } from 'node:http';

/** What speaks for the sender, or for its connection. */
const STRIP_HEADERS = new Set([
  'authorization',
  'connection',
  'cookie',
  'forwarded',
  'host',
  'origin',
  'x-ondrelle-desktop-origin',
  'proxy-authorization',
  'referer',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
  'x-forwarded-for',
  'x-forwarded-host',
  'x-forwarded-proto',
]);

/** For a request that is passed on to the backend: the sender's own, and over them those that the host vouches for. */
export function proxyRequestHeaders(incoming: IncomingHttpHeaders, trusted: Record<string, string>): Headers {
  const headers = new Headers();
  for (const [name, value] of Object.entries(incoming)) {
    if (!STRIP_HEADERS.has(name) && value !== undefined) headers.set(name, String(value));
  }
  for (const [name, value] of Object.entries(trusted)) headers.set(name, value);
  return headers;
}
