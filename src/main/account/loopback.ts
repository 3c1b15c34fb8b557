import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { sameSecret } from './same-secret.ts';

const PATIENCE_MS = 300_000;

export class LoopbackError extends Error {
  override readonly name = 'LoopbackError';
  readonly reason: 'denied' | 'timeout' | 'closed';
  constructor(reason: LoopbackError['reason']) {
    super(`Sign-in ${reason}`);
    this.reason = reason;
  }
}

export interface Loopback {
  redirectUri: string;
  /** Rejects with a `LoopbackError`. */
  code: Promise<string>;
  close: () => void;
}

/** Waits on this computer for the browser to come back from a sign-in. Only the first that knows the state is heard. */
export async function startLoopback({
  expectedState,
  signedInPage,
  timeoutMs = PATIENCE_MS,
}: {
  expectedState: string;
  signedInPage: string;
  timeoutMs?: number;
}): Promise<Loopback> {
  let claimed = false;
  let resolve: (code: string) => void;
  let reject: (reason: LoopbackError) => void;
  const code = new Promise<string>((...ends) => ([resolve, reject] = ends));
  // Somebody may have given up before they come to wait for it.
  code.catch(() => {});

  const server = createServer((request, response) => {
    const [path, query] = (request.url ?? '').split('?', 2);
    if (claimed || request.method !== 'GET' || path !== '/callback') return void response.writeHead(404).end();
    const searchParams = new URLSearchParams(query);
    if (!sameSecret(searchParams.get('state') ?? '', expectedState)) return void response.writeHead(400).end();
    claimed = true;
    clearTimeout(timer);
    const given = searchParams.has('error') ? '' : searchParams.get('code');
    const landing = new URL(signedInPage);
    if (!given) landing.searchParams.set('error', 'access_denied');
    // Also when the browser has hung up before it was answered.
    response.once('close', () => settle(given || new LoopbackError('denied')));
    response.writeHead(302, { connection: 'close', location: landing.href }).end();
  });

  function settle(outcome: string | LoopbackError): void {
    clearTimeout(timer);
    server.close();
    server.closeAllConnections();
    if (typeof outcome === 'string') resolve(outcome);
    else reject(outcome);
  }
  const giveUp = (reason: 'timeout' | 'closed') => {
    if (claimed) return;
    claimed = true;
    settle(new LoopbackError(reason));
  };

  const timer = setTimeout(giveUp, timeoutMs, 'timeout').unref();
  server.listen(0, '127.0.0.1');
  try {
    await once(server, 'listening');
  } catch (error) {
    clearTimeout(timer);
    throw error;
  }
  return {
    redirectUri: `http://127.0.0.1:${(server.address() as AddressInfo).port}/callback`,
    code,
    close: () => giveUp('closed'),
  };
}
