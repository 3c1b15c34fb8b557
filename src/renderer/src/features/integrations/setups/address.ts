/** A recipe names the backend's key by this variable, and never holds it. */
export const API_KEY_ENV = 'KESTRANE_API_KEY';

/**
 * An address of the backend for a recipe, or null where there is none to share: one that holds a password or anything
 * else behind its path is never copied.
 */
export function backendEndpoint(baseUrl: string, endpoint: string): string | null {
  const url = URL.parse(baseUrl);
  if (!url || !/^https?:$/.test(url.protocol)) return null;
  if (url.username || url.password || /[?#]/.test(url.href)) return null;
  return url.href.replace(/\/+$/, '') + endpoint;
}

/**
 * How a request to this address shows who it is from: this computer's own needn't, and over an open line it must not,
 * since anybody on the way could read the key.
 */
export function remoteAuth(baseUrl: string): 'none' | 'bearer' | 'insecure' {
  const { hostname, protocol } = new URL(baseUrl);
  if (/^(localhost|\[::1\]|127\.[\d.]+)$/.test(hostname)) return 'none';
  return protocol === 'https:' ? 'bearer' : 'insecure';
}

/**
 * One word of a line for curl, in which the shell runs nothing and curl sees one address, not a pattern for several. An
 * address reads the same with quotes, and the brackets of its path, written as codes.
 */
export const quotedAddress = (address: string) =>
  `'${address.replaceAll("'", '%27').replace(/(?<=\/\/.*\/.*)[[\]]/g, encodeURIComponent)}'`;
