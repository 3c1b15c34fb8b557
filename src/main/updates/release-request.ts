import type { IncomingMessage } from 'node:http';
import { downloadProxyEnv } from '#main/network/proxy-env.ts';
import { RequestAgents } from '#main/network/request-agents.ts';
import { secureGet } from '#main/network/secure-get.ts';
import { downloadTrustEnv } from '#main/network/trusted-certificates.ts';
import { readText } from '#node/http/read-body.ts';

/** Asks the release service, over HTTPS alone, and gives what was read of its answer, whatever the answer's status. */
export type ReleaseRequest = <Result>(
  address: string,
  options: { headers?: Record<string, string>; signal: AbortSignal },
  read: (answer: IncomingMessage) => Promise<Result>,
) => Promise<Result>;

const REFUSALS = {
  insecure: 'The release service led to an address without HTTPS',
  redirects: 'The release service leads from one address to the next without end',
};
const LONGEST_TEXT = 16 << 20;

/** Goes through the proxy and trusts the authorities that this computer has. */
export const requestRelease: ReleaseRequest = async (address, { headers = {}, signal }, read) => {
  const agents = new RequestAgents({ ...downloadProxyEnv(process), ...downloadTrustEnv(process) });
  try {
    const answer = await secureGet(address, { agents, signal, headers, refusals: REFUSALS });
    try {
      return await read(answer);
    } finally {
      answer.on('error', () => {}).destroy();
    }
  } catch (error) {
    // A connection that was given up only says that it is broken.
    throw signal.aborted ? signal.reason : error;
  } finally {
    agents.destroy();
  }
};

export const isSuccess = ({ statusCode = 0 }: IncomingMessage): boolean => statusCode >= 200 && statusCode < 300;

/** Undefined for a text that isn't JSON. */
export async function readJson(answer: IncomingMessage): Promise<unknown> {
  const text = await readText(answer, LONGEST_TEXT, () => new Error('The release service sends a text without end'));
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return undefined;
  }
}
