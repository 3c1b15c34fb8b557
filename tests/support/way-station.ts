import { createServer, type IncomingHttpHeaders, request as ask } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';

export interface Passed {
  method: string;
  /** The whole address where it serves as a proxy, else the path. */
  address: string;
  headers: IncomingHttpHeaders;
  body: string;
}

interface Answer {
  status?: number;
  json?: unknown;
}

/**
 * A server on this machine that notes who asks for what. Asked for a whole address it passes the request on, as a proxy
 * does; everything else it answers itself, or passes on to the server that it mirrors.
 */
export async function startWayStation(answer?: (passed: Passed) => Answer | Promise<Answer>, mirrored?: string) {
  const passed: Passed[] = [];
  const server = createServer((request, response) => {
    const { method = 'GET', url = '/', headers } = request;
    const pieces: Buffer[] = [];
    request.on('data', (piece: Buffer) => pieces.push(piece));
    request.on('end', () => {
      const body = Buffer.concat(pieces);
      const one = { method, address: url, headers, body: body.toString('latin1') };
      passed.push(one);
      const target = URL.canParse(url) ? url : mirrored && mirrored + url;
      if (target) {
        const onward = ask(target, { method, headers }, (reply) => {
          response.writeHead(reply.statusCode ?? 502, reply.headers);
          reply.on('error', () => response.destroy()).pipe(response);
        });
        onward.on('error', () => response.destroy()).end(body);
        return;
      }
      Promise.resolve(answer?.(one) ?? { status: 404 }).then(
        ({ status = 200, json = {} }) =>
          response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(json)),
        () => response.destroy(),
      );
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, passed };
}
