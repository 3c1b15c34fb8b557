import { openLoopbackServer } from '#main/network/loopback-server.ts';
import { sameText } from '#node/same-text.ts';

const PATIENCE_MS = 300_000;

class LoopbackError extends Error {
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
  let settle: (outcome: string | LoopbackError) => void;
  const outcome = new Promise<string | LoopbackError>((resolve) => (settle = resolve));

  const server = await openLoopbackServer((request, response) => {
    const [path, query] = (request.url ?? '').split('?', 2);
    if (claimed || request.method !== 'GET' || path !== '/callback') return void response.writeHead(404).end();
    const answer = new URLSearchParams(query);
    if (!sameText(answer.get('state') ?? '', expectedState)) return void response.writeHead(400).end();
    claimed = true;
    const given = answer.has('error') ? '' : answer.get('code');
    const landing = new URL(signedInPage);
    if (!given) landing.searchParams.set('error', 'access_denied');
    // Also when the browser has hung up before it was answered.
    response.once('close', () => settle(given || new LoopbackError('denied')));
    response.writeHead(302, { connection: 'close', location: landing.href }).end();
  });
  const giveUp = (reason: 'timeout' | 'closed') => {
    if (claimed) return;
    claimed = true;
    settle(new LoopbackError(reason));
  };
  const timer = setTimeout(giveUp, timeoutMs, 'timeout').unref();

  const code = outcome.then(async (result) => {
    clearTimeout(timer);
    await server.close();
    if (typeof result === 'string') return result;
    throw result;
  });
  // Somebody may have given up before they come to wait for it.
  code.catch(() => {});
  return { redirectUri: `${server.url}/callback`, code, close: () => giveUp('closed') };
}
