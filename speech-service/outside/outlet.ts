import { once } from 'node:events';
import { request as requestHttp, type IncomingMessage, type OutgoingHttpHeaders } from 'node:http';
import { request as requestHttps } from 'node:https';
import { HttpProxyAgent } from 'http-proxy-agent';
import { HttpsProxyAgent } from 'https-proxy-agent';
import { SocksProxyAgent } from 'socks-proxy-agent';
import { limitedText } from '../http/limited.ts';

/** Nothing means the direct way. */
export type ProxyFor = (address: string) => string | undefined;

export interface Asking {
  method?: 'GET' | 'POST';
  headers?: OutgoingHttpHeaders;
  body?: string | Uint8Array;
  signal?: AbortSignal | undefined;
  /** By which proxy an address is reached. */
  proxyFor?: ProxyFor;
  /** A server that is silent for so long is given up. */
  silenceMs?: number;
}

const USUAL_SILENCE_MS = 20_000;
const REDIRECTS = 5;
const LARGEST_ANSWER = 8 * 2 ** 20;

/** The proxy has no proper address, doesn't answer or lets nobody through, whatever the server behind it would say. */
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
  const tooLong = () => new Error('The answer is too long');
  const text = await limitedText(answer, LARGEST_ANSWER, tooLong).finally(() => answer.destroy());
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

async function open(url: URL, { method = 'GET', headers = {}, body, signal, proxyFor, silenceMs }: Asking) {
  const silence = silenceMs ?? USUAL_SILENCE_MS;
  const proxy = proxyTo(url, proxyFor);
  const agent = proxy ? agentOf(proxy, url, silence) : (false as const);
  const request = (url.protocol === 'https:' ? requestHttps : requestHttp)(url, { method, headers, signal, agent });
  let past = !proxy;
  request
    .setTimeout(silence, () => request.destroy(new Error('The server is silent')))
    .on('socket', () => (past = true))
    .on('proxyConnect', ({ statusCode = 200 }: { statusCode?: number }) => {
      // Its words would pass for the server's.
      if (statusCode !== 200) request.destroy(new Error(`status ${statusCode}`));
    })
    // One more may come after somebody has hung up.
    .on('error', () => {})
    .end(body);
  try {
    const [answer] = (await once(request, 'response', { signal })) as [IncomingMessage];
    return answer;
  } catch (error) {
    if (past || signal?.aborted) throw error;
    throw new ProxyFailure(`There is no way through the proxy: ${(error as Error).message}`, { cause: error });
  }
}

function proxyTo({ href }: URL, proxyFor: ProxyFor | undefined) {
  try {
    return proxyFor?.(href);
  } catch (error) {
    throw new ProxyFailure((error as Error).message, { cause: error });
  }
}

function agentOf(proxy: string, { protocol }: URL, timeout: number) {
  if (/^socks/i.test(proxy)) return new SocksProxyAgent(proxy);
  // Many proxies dig tunnels to encrypted servers alone.
  return protocol === 'https:' ? new HttpsProxyAgent(proxy, { timeout }) : new HttpProxyAgent(proxy, { timeout });
}
