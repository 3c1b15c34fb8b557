import { request as requestHttp, type IncomingMessage, type OutgoingHttpHeaders } from 'node:http';
import { request as requestHttps } from 'node:https';
import type { Socket } from 'node:net';
import { connect as secure } from 'node:tls';

export interface Asking {
  method?: 'GET' | 'POST';
  headers?: OutgoingHttpHeaders;
  body?: string | Uint8Array;
  signal?: AbortSignal | undefined;
  /** Go by this proxy. */
  proxy?: string | undefined;
  /** A server that is silent for so long is given up. */
  silenceMs?: number;
}

const USUAL_SILENCE_MS = 20_000;
const REDIRECTS = 5;
const LARGEST_ANSWER = 8 * 2 ** 20;

/** The proxy has no proper address, or speaks a language that the service does not know. */
export class UnknownProxy extends Error {}

/** The proxy doesn't answer or lets nobody through, whatever the server behind it would say. */
export class ProxyFailure extends Error {}

/** Asks a server; a redirect is followed, and tells the next server no secret of the first. */
export async function ask(address: string, asking: Asking = {}, redirects = REDIRECTS): Promise<IncomingMessage> {
  const url = new URL(address);
  const answer = await open(url, asking);
  const { location } = answer.headers;
  const moved = (answer.statusCode ?? 0) >= 300 && (answer.statusCode ?? 0) < 400 && location !== undefined;
  if (!moved || asking.method === 'POST' || redirects === 0) return answer;
  answer.resume();
  const next = new URL(location, url);
  const { authorization: _, ...others } = asking.headers ?? {};
  return await ask(next.href, next.origin === url.origin ? asking : { ...asking, headers: others }, redirects - 1);
}

/** The answer as JSON, whatever its status; undefined where it is none. */
export async function askJson(address: string, asking: Asking = {}) {
  const began = performance.now();
  const answer = await ask(address, asking);
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of answer as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > LARGEST_ANSWER) throw new Error('The answer is too long');
    pieces.push(piece);
  }
  const text = Buffer.concat(pieces).toString('utf8');
  return {
    status: answer.statusCode ?? 0,
    headers: answer.headers,
    value: parse(text),
    text,
    latencyMs: performance.now() - began,
  };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

async function open(url: URL, { method = 'GET', headers = {}, body, signal, proxy, silenceMs }: Asking) {
  const by = proxy ? readProxy(proxy) : undefined;
  const options = { method, headers, signal, agent: false as const };
  const encrypted = url.protocol === 'https:';
  const tunnel = by && encrypted ? await dig(by, url, signal) : undefined;
  return await new Promise<IncomingMessage>((resolve, reject) => {
    const request = tunnel
      ? requestHttps(url, { ...options, createConnection: () => secure({ socket: tunnel, servername: url.hostname }) })
      : by
        ? requestOf(by)(by, { ...options, path: url.href, headers: { ...headers, host: url.host, ...passOf(by) } })
        : requestOf(url)(url, options);
    request.setTimeout(silenceMs ?? USUAL_SILENCE_MS, () => request.destroy(new Error('The server is silent')));
    const fail = by && !tunnel ? (error: Error) => reject(proxyFailure(error)) : reject;
    request.on('response', resolve).on('error', fail).end(body);
  });
}

const proxyFailure = (error: Error) =>
  error.name === 'AbortError'
    ? error
    : new ProxyFailure(`The proxy cannot be reached: ${error.message}`, { cause: error });

const requestOf = ({ protocol }: URL) => (protocol === 'https:' ? requestHttps : requestHttp);

function readProxy(address: string) {
  const whole = /^[a-z\d]+:\/\//i.test(address) ? address : `http://${address}`;
  if (!URL.canParse(whole)) throw new UnknownProxy('The address of the proxy is not valid');
  const proxy = new URL(whole);
  if (!/^https?:$/.test(proxy.protocol))
    throw new UnknownProxy(`A ${proxy.protocol.slice(0, -1)} proxy is not supported`);
  return proxy;
}

function passOf({ username, password }: URL): OutgoingHttpHeaders {
  if (!username) return {};
  const pass = `${decodeURIComponent(username)}:${decodeURIComponent(password)}`;
  return { 'proxy-authorization': `Basic ${Buffer.from(pass).toString('base64')}` };
}

/** Through a proxy to an encrypted server, whose words the proxy then cannot read. */
const dig = (proxy: URL, { hostname, port }: URL, signal: AbortSignal | undefined) =>
  new Promise<Socket>((resolve, reject) => {
    const path = `${hostname}:${port || 443}`;
    const request = requestOf(proxy)(proxy, {
      method: 'CONNECT',
      path,
      signal,
      headers: { host: path, ...passOf(proxy) },
    });
    request.setTimeout(USUAL_SILENCE_MS, () => request.destroy(new Error('The proxy is silent')));
    request
      .on('connect', ({ statusCode }, socket) => {
        if (statusCode === 200) return resolve(socket);
        socket.destroy();
        reject(new ProxyFailure(`The proxy refused with status ${statusCode}`));
      })
      .on('error', (error) => reject(proxyFailure(error)))
      .end();
  });
