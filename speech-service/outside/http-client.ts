import type { ClientRequest, IncomingMessage } from 'node:http';
import { openHttp } from '#node/http/open-http.ts';
import { proxyAgent } from '#node/http/proxy-agent.ts';
import { readText } from '#node/http/read-body.ts';
import { plainWords, say } from '../texts.ts';
import { VERSION } from '../version.ts';

/** Nothing means the direct way. */
export type ProxyFor = (address: string) => string | undefined;

export interface Asking {
  method?: 'GET' | 'POST';
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  signal?: AbortSignal | undefined;
  /** By which proxy an address is reached. */
  proxyFor?: ProxyFor;
  /** A server that is silent for so long is given up. */
  silenceMs?: number;
}

/** Many servers turn away whoever doesn't say what they are. */
const NAME = `Ondrelle/${VERSION}`;
const USUAL_SILENCE_MS = 20_000;
const LARGEST_ANSWER = 8 * 2 ** 20;

/** The proxy has no proper address, doesn't answer or lets nobody through, whatever the server behind it would say. */
export class ProxyFailure extends Error {
  override readonly name = 'ProxyFailure';
}
export class SilentServer extends Error {
  override readonly name = 'SilentServer';
}

/** Asks a server. Redirects are followed, but for what was posted: nobody else gets that. */
export async function ask(address: string, asking: Asking = {}): Promise<IncomingMessage> {
  const { method = 'GET', body, signal, proxyFor, silenceMs: timeout = USUAL_SILENCE_MS } = asking;
  const headers = { 'user-agent': NAME, ...asking.headers };
  let past = true;
  const agentFor = (url: URL) => {
    const proxy = proxyTo(url, proxyFor);
    past = !proxy;
    return proxy ? proxyAgent(proxy, url.protocol, { timeout }) : undefined;
  };
  const onRequest = (request: ClientRequest) =>
    void request
      .setTimeout(timeout, () => request.destroy(new SilentServer(say('The server is silent'))))
      .on('socket', (socket) => {
        past = true;
        // By itself the limit begins once somebody has answered there at all.
        if (socket.connecting) socket.setTimeout(Math.min(timeout, USUAL_SILENCE_MS));
      })
      .on('proxyConnect', ({ statusCode = 200 }: { statusCode?: number }) => {
        // Its words would pass for the server's.
        if (statusCode !== 200)
          request.destroy(Object.assign(new Error(`status ${statusCode}`), { status: statusCode }));
      });
  const redirects = method === 'POST' ? 'pass' : 'follow';
  try {
    return await openHttp(new URL(address), { method, headers, body, signal, redirects, agentFor, onRequest });
  } catch (error) {
    if (past || signal?.aborted) throw error;
    throw new ProxyFailure(say('There is no way through the proxy: {{reason}}', { reason: plainWords(error) }), {
      cause: error,
    });
  }
}

/** The answer as JSON, whatever its status; undefined where it is none. */
export async function askJson(address: string, asking: Asking = {}) {
  const began = performance.now();
  const answer = await ask(address, asking);
  const tooLong = () => new Error(say('The answer is too long'));
  const text = await readText(answer, LARGEST_ANSWER, tooLong).finally(() => answer.destroy());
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

function proxyTo({ href }: URL, proxyFor: ProxyFor | undefined) {
  try {
    return proxyFor?.(href);
  } catch (error) {
    throw new ProxyFailure((error as Error).message, { cause: error });
  }
}
