import type { ClientRequest, IncomingMessage } from 'node:http';
import { openHttp } from '#node/http/open-http.ts';
import type { RequestAgents } from './request-agents.ts';

const ANSWER_TIMEOUT_MS = 30_000;

export interface SecureGet {
  /** HEAD: only whether and how fast it answers. */
  method?: 'GET' | 'HEAD';
  agents: RequestAgents;
  signal: AbortSignal;
  headers?: Record<string, string>;
  /** What is said of an address that isn't HTTPS, and of redirects without an end. */
  refusals: { insecure: string; redirects: string };
}

/** Asks for something over HTTPS alone, whoever redirects. The answer's body is the caller's to read or destroy. */
export const secureGet = (
  address: string,
  { method = 'GET', agents, signal, headers, refusals }: SecureGet,
): Promise<IncomingMessage> =>
  openHttp(new URL(address), {
    method,
    headers: { 'user-agent': 'Ondrelle-setup', ...headers },
    signal,
    redirects: 'follow',
    endless: refusals.redirects,
    agentFor(url) {
      if (url.protocol !== 'https:') throw new Error(refusals.insecure);
      return agents.for(url);
    },
    onRequest: expectAnswer,
  });

function expectAnswer(request: ClientRequest, { host }: URL): void {
  const timer = setTimeout(() => {
    const error = new Error(`No answer from ${host} for ${ANSWER_TIMEOUT_MS / 1000} s`);
    error.name = 'TimeoutError';
    request.destroy(error);
  }, ANSWER_TIMEOUT_MS);
  request.on('close', () => clearTimeout(timer)).on('response', () => clearTimeout(timer));
}
