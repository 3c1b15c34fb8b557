import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { openLoopbackServer, sameText, type LoopbackServer } from '#main/network/loopback-server.ts';

export interface BackendBridge extends LoopbackServer {
  /** Who asks must have it. */
  token: string;
}

/** Answers the speech backend of this run, and nobody else on this computer. */
export async function openBackendBridge<Body extends object>(
  answer: (request: IncomingMessage) => Promise<[status: number, body: Body | { error: string }]>,
): Promise<BackendBridge> {
  const token = randomBytes(32).toString('hex');
  const refused = [403, { error: 'Forbidden' }] as const;
  const server = await openLoopbackServer((request, response) => {
    const { authorization = '', origin } = request.headers;
    // A page in a browser always names its origin; the backend has none.
    const known = sameText(authorization, `Bearer ${token}`) && origin === undefined;
    void Promise.resolve(known ? answer(request) : refused).then(([status, body]) => {
      response
        .writeHead(status, { 'content-type': 'application/json', 'cache-control': 'no-store' })
        .end(JSON.stringify(body));
    });
  });
  return { ...server, token };
}
