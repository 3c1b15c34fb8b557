import http from 'node:http';
import https from 'node:https';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { readBody } from './read-body.ts';

const MAX_REDIRECTS = 5;
const REDIRECTS = new Set([301, 302, 303, 307, 308]);

export interface HttpCall {
  method: string;
  headers: Headers;
  body?: Readable;
  signal?: AbortSignal;
  /** The way to the address; without one a connection of its own is made. */
  agent?: http.Agent | undefined;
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
    const answer = await sendOnce(target, { method, headers, body, signal: call.signal, agent: call.agent });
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
  { method, headers, body, signal, agent }: Omit<HttpCall, 'redirects'>,
): Promise<http.IncomingMessage> {
  return new Promise((resolve, reject) => {
    const client = url.protocol === 'https:' ? https : http;
    const request = client.request(url, {
      method,
      headers: Object.fromEntries(headers),
      // A kept connection that the backend closes at the wrong moment would fail a request that cannot be repeated.
      agent: agent ?? false,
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

interface WholeCall extends Omit<HttpCall, 'body' | 'headers'> {
  headers: Record<string, string>;
  body?: string | undefined;
  signal: AbortSignal;
  maxBytes: number;
}

/** A request whose answer is wanted whole; the signal covers the body too. One above `maxBytes` counts as empty. */
export async function requestBytes(
  url: URL,
  { headers, body, maxBytes, ...call }: WholeCall,
): Promise<Omit<SmallAnswer, 'text'> & { body: Buffer }> {
  try {
    const answer = await openHttp(url, {
      ...call,
      headers: new Headers(headers),
      ...(body !== undefined && { body: Readable.from([Buffer.from(body)]) }),
    });
    const whole = await readBody(answer, maxBytes);
    if (!whole) answer.destroy();
    return { status: answer.statusCode ?? 0, headers: answer.headers, body: whole ?? Buffer.alloc(0) };
  } catch (error) {
    // Node reports the end of the signal as an abort or a reset, whichever it meets first.
    throw call.signal.aborted ? call.signal.reason : error;
  }
}

/** The same for a short text, within a time. */
export async function requestText(
  url: URL,
  { timeoutMs, ...call }: Omit<WholeCall, 'signal'> & { timeoutMs: number },
): Promise<SmallAnswer> {
  const { body, ...answer } = await requestBytes(url, { ...call, signal: AbortSignal.timeout(timeoutMs) });
  return { ...answer, text: body.toString('utf8') };
}

/** The fields of an answer that should be a JSON object, such as an `Answer`; none when it is anything else. */
export function jsonObject<Answer = Record<string, unknown>>(text: string): { [Field in keyof Answer]?: unknown } {
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : {};
  } catch {
    return {};
  }
}
