import { isLoopback } from '#shared/utils/loopback.ts';

/** The largest file of exported browser cookies that a link's intake takes. */
export const MAX_COOKIE_EXPORT_BYTES = 2 ** 20;

/** Cookies log in as their owner: nobody on the way to the backend may read them. */
export function _cookieTransportAllowed(backend: string): boolean {
  const { protocol, href } = new URL(backend, location.href);
  return protocol === 'https:' || isLoopback(href);
}
