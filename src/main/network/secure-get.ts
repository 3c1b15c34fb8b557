import type { Agent, IncomingMessage } from 'node:http';
import https from 'node:https';
import type { RequestAgents } from './request-agents.ts';

const MAX_REDIRECTS = 5;
const REDIRECTS = new Set([301, 302, 303, 307, 308]);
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
export async function secureGet(address: string, options: SecureGet): Promise<IncomingMessage> {
  const { method = 'GET', agents, signal, refusals } = options;
  const headers = { 'user-agent': 'Ondrelle-setup', ...options.headers };
  let url = new URL(address);
  for (let redirects = 0; ; redirects++) {
    if (url.protocol !== 'https:') throw new Error(refusals.insecure);
    const answer = await getOnce(url, { method, agent: agents.for(url), signal, headers });
    if (!REDIRECTS.has(answer.statusCode!)) return answer;
    answer.resume();
    const { location } = answer.headers;
    if (location === undefined || redirects === MAX_REDIRECTS) throw new Error(refusals.redirects);
    url = new URL(location, url);
  }
}

function getOnce(
  url: URL,
  options: { method: string; agent: Agent; signal: AbortSignal; headers: Record<string, string> },
): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const request = https.request(url, options);
    const timer = setTimeout(() => {
      const error = new Error(`No answer from ${url.host} for ${ANSWER_TIMEOUT_MS / 1000} s`);
      error.name = 'TimeoutError';
      request.destroy(error);
    }, ANSWER_TIMEOUT_MS);
    request.on('response', resolve).on('error', reject);
    request.on('close', () => clearTimeout(timer)).on('response', () => clearTimeout(timer));
    request.end();
  });
}
