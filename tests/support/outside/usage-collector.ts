/*
 * Collects the body of each request, whatever its path, and hands it to `hear` as parsed JSON. The
 * answer follows only after `hear` has returned.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Where reports of how the application is used arrive. */
export async function startUsageCollector(hear: (event: Record<string, unknown>) => void): Promise<string> {
  const server = createServer((request, response) => {
    let body = '';
    request.setEncoding('utf8').on('data', (text: string) => (body += text));
    request.on('end', () => {
      hear(JSON.parse(body) as Record<string, unknown>);
      response.writeHead(204).end();
    });
  });
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  // The caller gets no means to close the server, so it must not keep the process alive.
  server.unref();
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/events`;
}
