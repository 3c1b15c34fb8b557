import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { openLoopbackServer, type LoopbackServer } from '#main/network/loopback-server.ts';
import { sameText } from '#node/same-text.ts';

export interface BackendBridge extends LoopbackServer {
  /** Every request must bring it. */
  token: string;
}

/** `gone` tells that nobody waits for the answer any more. */
type Answer<Body> = (
  request: IncomingMessage,
  gone: AbortSignal,
) => Promise<[status: number, body: Body | { error: string }]>;

/** Answers the speech backend of this run, and nobody else on this computer. */
export async function openBackendBridge<Body extends object>(
  answer: Answer<Body>,
  arrivesWithinMs?: number,
): Promise<BackendBridge> {
  const token = randomBytes(32).toString('hex');
  const refused = [403, { error: 'Forbidden' }] as const;
  const server = await openLoopbackServer((request, response) => {
    const { authorization = '', origin } = request.headers;
    // A page in a browser always names its origin; the backend has none.
    const known = sameText(authorization, `Bearer ${token}`) && origin === undefined;
    const gone = new AbortController();
    response.on('close', () => gone.abort());
    Promise.resolve(known ? answer(request, gone.signal) : refused).then(
      ([status, body]) => {
        // The rest of a body that nobody wants.
        request.resume();
        response
          .writeHead(status, { 'content-type': 'application/json', 'cache-control': 'no-store' })
          .end(JSON.stringify(body));
      },
      () => response.destroy(),
    );
  }, arrivesWithinMs);
  return { ...server, token };
}
