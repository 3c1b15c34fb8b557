/** The backend wants to know who this is: the page runs outside the application's window and has to ask for it. */
export const AUTH_REQUIRED_EVENT = 'ks:auth-required';

/**
 * Reads what a link to a shared backend carries, and the address without it. A key counts only behind the "#", which
 * never reaches a server.
 */
export function _parseDeepLinkCredentials(href: string) {
  const url = new URL(href);
  const fragment = new URLSearchParams(url.hash.slice(1));
  const pin = url.searchParams.get('pin');
  const apiKey = fragment.get('api_key');
  const scrubbed = pin !== null || apiKey !== null || url.searchParams.has('api_key');
  url.searchParams.delete('pin');
  url.searchParams.delete('api_key');
  if (apiKey !== null) {
    // Any other fragment is a page of the application and stays as it is.
    fragment.delete('api_key');
    url.hash = fragment.toString();
  }
  return { pin, apiKey, cleanUrl: url.pathname + url.search + url.hash, scrubbed };
}
