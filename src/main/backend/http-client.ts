import http from 'node:http';
import https from 'node:https';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

const MAX_REDIRECTS = 5;

export interface HttpCall {
  method: string;
  headers: Headers;
  body?: Readable;
  signal?: AbortSignal;
  redirects: 'follow' | 'refuse';
}

/**
 * One request with streamed bodies both ways. Node's `fetch` would end long renders (it limits the wait for headers and
 * between chunks) and needs three times the memory for large bodies.
 */
export async function openHttp(url: URL, call: HttpCall): Promise<http.IncomingMessage> {
  let { method, body } = call;
  let target = url;
  const headers = new Headers(call.headers);
  for (let hops = 0; ; hops++) {
    const answer = await sendOnce(target, { method, headers, body, signal: call.signal });
    const location = answer.headers.location;
    const status = answer.statusCode ?? 0;
    if (location === undefined || ![301, 302, 303, 307, 308].includes(status)) return answer;
    answer.destroy();
    if (call.redirects === 'refuse') throw new Error(`Redirect refused (HTTP ${status})`);
    if (hops === MAX_REDIRECTS) throw new Error('Too many redirects');
    if (body) {
      if (status === 307 || status === 308) throw new Error(`Redirect of a streamed upload (HTTP ${status})`);
      body = undefined;
      headers.delete('content-type');
    }
    if (method !== 'GET' && method !== 'HEAD' && (status === 303 || (status < 303 && method === 'POST')))
      method = 'GET';
    const next = new URL(location, target);
    if (next.protocol !== 'http:' && next.protocol !== 'https:') throw new Error('Redirect to another scheme refused');
    if (next.origin !== target.origin) headers.delete('authorization');
    target = next;
  }
}

function sendOnce(
  url: URL,
  { method, headers, body, signal }: { method: string; headers: Headers; body?: Readable; signal?: AbortSignal },
): Promise<http.IncomingMessage> {
  return new Promise((resolve, reject) => {
    const client = url.protocol === 'https:' ? https : http;
    const request = client.request(url, {
      method,
      headers: Object.fromEntries(headers),
      // A kept connection that the backend closes at the wrong moment would fail a request that cannot be repeated.
      agent: false,
      signal,
    });
    request.on('response', resolve);
    request.on('error', reject);
    if (body) pipeline(body, request).catch(reject);
    else request.end();
  });
}
