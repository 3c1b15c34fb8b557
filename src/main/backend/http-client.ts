import http from 'node:http';
import https from 'node:https';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

const MAX_REDIRECTS = 5;
const REDIRECTS = new Set([301, 302, 303, 307, 308]);

export interface HttpCall {
  method: string;
  headers: Headers;
  body?: Readable;
  signal?: AbortSignal;
  /** pass: the redirect itself is the answer. */
  redirects: 'follow' | 'refuse' | 'pass';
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
    if (call.redirects === 'pass' || location === undefined || !REDIRECTS.has(status)) return answer;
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

export interface SmallAnswer {
  status: number;
  headers: http.IncomingHttpHeaders;
  text: string;
}

/** A request whose answer is small and wanted whole; the time limit covers the body too. One above `maxBytes` counts as empty. */
export async function requestText(
  url: URL,
  call: Omit<HttpCall, 'signal' | 'body' | 'headers'> & {
    headers: Record<string, string>;
    body?: string;
    timeoutMs: number;
    maxBytes: number;
  },
): Promise<SmallAnswer> {
  const signal = AbortSignal.timeout(call.timeoutMs);
  try {
    const answer = await openHttp(url, {
      method: call.method,
      headers: new Headers(call.headers),
      body: call.body === undefined ? undefined : Readable.from([Buffer.from(call.body)]),
      redirects: call.redirects,
      signal,
    });
    const chunks: Buffer[] = [];
    let size = 0;
    for await (const chunk of answer as AsyncIterable<Buffer>) {
      size += chunk.length;
      if (size > call.maxBytes) {
        chunks.length = 0;
        break;
      }
      chunks.push(chunk);
    }
    return { status: answer.statusCode ?? 0, headers: answer.headers, text: Buffer.concat(chunks).toString('utf8') };
  } catch (error) {
    // Node reports the limit as an abort or a reset, whichever it meets first.
    throw signal.aborted ? signal.reason : error;
  }
}

/** The fields of an answer that should be a JSON object; none when it is anything else. */
export function jsonObject(text: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : {};
  } catch {
    return {};
  }
}
