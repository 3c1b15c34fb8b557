import { once } from 'node:events';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Certificate } from './certificate.ts';
import { wheelBytes, type Wheel } from './wheels.ts';

/**
 * What goes wrong with one answer: another status, other bytes of the same length, a longer file, the whole file whatever
 * part was asked for, a connection that breaks or falls silent in the middle, or one that never answers.
 */
export type Fault = number | 'lies' | 'grown' | 'whole' | 'breaks' | 'stalls' | 'silent' | { redirect: string };

/** How the index behaves; it may change while it runs. */
export interface IndexManners {
  /** The most that each connection gets. */
  bytesPerSecond?: number;
  /** `time` counts the requests for this path, from 1. */
  fault?: (path: string, time: number) => Fault | undefined;
}

export interface IndexServer {
  port: number;
  /** Paths that were asked for, in order. */
  requests: string[];
  /** The bytes that were sent, without small files. */
  sent: number;
  manners: IndexManners;
  close(): Promise<void>;
}

/** The same packages as in another region. */
const MIRROR = /^\/pypi\/packages\//;

/** Serves packages, and whatever small files it is given, over HTTPS on this machine. */
export async function startIndex(
  { cert, key }: Pick<Certificate, 'cert' | 'key'>,
  wheels: readonly Wheel[],
  files: Readonly<Record<string, string>> = {},
  port = 0,
): Promise<IndexServer> {
  const server = createServer({ cert, key }, (request, response) => {
    const path = decodeURIComponent(new URL(request.url!, 'https://index').pathname);
    index.requests.push(path);
    const time = index.requests.filter((asked) => asked === path).length;
    const fault = index.manners.fault?.(path, time);
    if (fault === 'silent') return;
    if (typeof fault === 'number') return void response.writeHead(fault).end();
    if (typeof fault === 'object') return void response.writeHead(302, { location: fault.redirect }).end();
    const file = files[path];
    if (file !== undefined) return void response.end(file);
    const wheel = wheels.find((known) => known.path === path.replace(MIRROR, '/packages/'));
    if (!wheel) return void response.writeHead(404).end();
    sendWheel(wheel, fault, request, response);
  });

  function sendWheel(wheel: Wheel, fault: Fault | undefined, request: IncomingMessage, response: ServerResponse) {
    const range = fault === 'whole' ? null : /^bytes=(\d+)-(\d+)$/.exec(request.headers.range ?? '');
    const [start, end] = range ? [Number(range[1]), Math.min(Number(range[2]) + 1, wheel.size)] : [0, wheel.size];
    response.writeHead(range ? 206 : 200, {
      'content-length': end - start,
      ...(range && { 'content-range': `bytes ${start}-${end - 1}/${wheel.size + (fault === 'grown' ? 1 : 0)}` }),
    });
    const source = fault === 'lies' ? { path: `another ${wheel.path}` } : wheel;
    // A single byte, which is asked for to learn the size, has no middle.
    const interrupted = (fault === 'breaks' || fault === 'stalls') && end - start > 1;
    const last = interrupted ? start + Math.ceil((end - start) / 2) : end;
    const body = async function* () {
      for (const bytes of wheelBytes(source, start, last)) {
        for (const piece of portions(bytes, index.manners.bytesPerSecond)) {
          index.sent += piece.length;
          yield piece;
          if (index.manners.bytesPerSecond) await sleep((piece.length / index.manners.bytesPerSecond) * 1000);
        }
      }
      if (!interrupted) return;
      if (fault === 'breaks') response.destroy();
      else await once(response, 'close');
    };
    // Whoever hangs up has what it wanted.
    pipeline(Readable.from(body()), response).catch(() => {});
  }

  const index: IndexServer = {
    port: 0,
    requests: [],
    sent: 0,
    manners: {},
    async close() {
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  index.port = (server.address() as AddressInfo).port;
  return index;
}

function* portions(bytes: Buffer, bytesPerSecond: number | undefined) {
  const size = bytesPerSecond ? Math.ceil(bytesPerSecond / 20) : bytes.length;
  for (let at = 0; at < bytes.length; at += size) yield bytes.subarray(at, at + size);
}
