import { once } from 'node:events';
import http from 'node:http';
import https from 'node:https';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

const MAX_REDIRECTS = 5;
const REDIRECTS = new Set([301, 302, 303, 307, 308]);

export interface HttpCall {
  method: string;
  headers: Headers | Record<string, string>;
  body?: Readable | string | Uint8Array | undefined;
  signal?: AbortSignal | undefined;
  /**
   * The way to an address; without one a connection of its own is made. Asked for each address that redirects lead to, and
   * throws for one that is not to be asked.
   */
  agentFor?: ((url: URL) => http.Agent | undefined) | undefined;
  /** pass: the redirect itself is the answer. */
  redirects: 'follow' | 'refuse' | 'pass';
  /** What is said of redirects without an end. */
  endless?: string;
  /** For the limits of each connection. */
  onRequest?: (request: http.ClientRequest, url: URL) => void;
}

/**
 * One request with streamed bodies both ways. A redirect tells the next server no secret of the first. Node's `fetch` would
 * end long renders (it limits the wait for headers and between chunks) and needs three times the memory for large bodies.
 */
export async function openHttp(url: URL, call: HttpCall): Promise<http.IncomingMessage> {
  let { method, body } = call;
  let target = url;
  const headers = new Headers(call.headers);
  for (let hops = 0; ; hops++) {
    const answer = await sendOnce(target, { ...call, method, headers, body });
    const location = answer.headers.location;
    const status = answer.statusCode ?? 0;
    if (call.redirects === 'pass' || location === undefined || !REDIRECTS.has(status)) return answer;
    // A connection that is kept can only be used again once its answer was read.
    if (call.redirects === 'follow' && call.agentFor) answer.resume();
    else answer.destroy();
    if (call.redirects === 'refuse') throw new Error(`Redirect refused (HTTP ${status})`);
    if (hops === MAX_REDIRECTS) throw new Error(call.endless ?? 'Too many redirects');
    if (body !== undefined) {
      if (status === 307 || status === 308) throw new Error(`Redirect of a streamed upload (HTTP ${status})`);
      body = undefined;
      for (const name of ['content-type', 'content-length', 'transfer-encoding']) headers.delete(name);
    }
    if (method !== 'GET' && method !== 'HEAD' && (status === 303 || (status < 303 && method === 'POST')))
      method = 'GET';
    const next = new URL(location, target);
    if (next.protocol !== 'http:' && next.protocol !== 'https:') throw new Error('Redirect to another scheme refused');
    if (next.origin !== target.origin) headers.delete('authorization');
    target = next;
  }
}

async function sendOnce(
  url: URL,
  { method, headers, body, signal, agentFor, onRequest }: HttpCall & { headers: Headers },
): Promise<http.IncomingMessage> {
  const client = url.protocol === 'https:' ? https : http;
  const request = client.request(url, {
    method,
    headers: Object.fromEntries(headers),
    // A kept connection that the backend closes at the wrong moment would fail a request that cannot be repeated.
    agent: agentFor?.(url) ?? false,
    signal,
  });
  onRequest?.(request, url);
  // One more may come after somebody has hung up.
  request.on('error', () => {});
  // By itself the request would first wait for a proxy, however silent that is.
  const answered = once(request, 'response', { signal }) as Promise<[http.IncomingMessage]>;
  // A body that breaks off breaks the request.
  if (body instanceof Readable) pipeline(body, request).catch(() => {});
  else request.end(body);
  const [answer] = await answered;
  return answer;
}
