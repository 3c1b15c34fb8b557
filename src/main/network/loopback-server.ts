import http, { type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';

export interface LoopbackServer {
  url: string;
  /** Also ends what is being answered. */
  close(): Promise<void>;
}

/**
 * Answers programs of this machine, at an address that nobody knows beforehand. Without `arrivesWithinMs` a request may
 * take as long to arrive as a film does.
 */
export async function openLoopbackServer(answer: RequestListener, arrivesWithinMs = 0): Promise<LoopbackServer> {
  const server = http.createServer({ requestTimeout: arrivesWithinMs }, answer);
  server.on('clientError', (_, socket) => socket.destroy());
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(0, '127.0.0.1', resolve);
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      const stopped = new Promise<void>((resolve) => server.close(() => resolve()));
      server.closeAllConnections();
      await stopped;
    },
  };
}
