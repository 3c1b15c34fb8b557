import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Certificate } from './certificate.ts';
import { wheelBytes, type Wheel } from './wheels.ts';

export interface IndexServer {
  port: number;
  /** Paths that were asked for, in order. */
  requests: string[];
  close(): Promise<void>;
}

/** Serves packages, and whatever small files it is given, over HTTPS on this machine. */
export async function startIndex(
  { cert, key }: Certificate,
  wheels: readonly Wheel[],
  files: Readonly<Record<string, string>> = {},
): Promise<IndexServer> {
  const requests: string[] = [];
  const server = createServer({ cert, key }, (request, response) => {
    const path = decodeURIComponent(new URL(request.url!, 'https://index').pathname);
    requests.push(path);
    const file = files[path];
    if (file !== undefined) return void response.end(file);
    const wheel = wheels.find((known) => known.path === path);
    if (!wheel) return void response.writeHead(404).end();
    const range = /^bytes=(\d+)-(\d+)$/.exec(request.headers.range ?? '');
    const [start, end] = range ? [Number(range[1]), Math.min(Number(range[2]) + 1, wheel.size)] : [0, wheel.size];
    response.writeHead(range ? 206 : 200, {
      'content-length': end - start,
      ...(range && { 'content-range': `bytes ${start}-${end - 1}/${wheel.size}` }),
    });
    // Whoever hangs up has what it wanted.
    pipeline(Readable.from(wheelBytes(wheel, start, end)), response).catch(() => {});
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return {
    port: (server.address() as AddressInfo).port,
    requests,
    async close() {
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
}
