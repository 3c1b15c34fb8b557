/*
 * Answers HTTP requests for parcels on a loopback port, which opens at the first call of address.
 * The path decides in #answer between a fixed reply, a model's page, a listing and a file. A file
 * goes through #send, which reads the range, and #paced, which yields the bytes in timed steps and
 * acts out the faults. Parcels, faults and access come from the options and are asked for anew
 * with each request.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';
import type { HubFault } from '../control/conditions.ts';
import { bearerOf } from '../http/access.ts';
import { digestOfFile, filesOf, type HubFile, type Parcel } from './content.ts';

export interface HubOptions {
  /**
   * Gets the two path segments that name a model, or an empty string where the path fits no
   * pattern.
   */
  find: (id: string) => Parcel | undefined;
  /** How long a whole parcel takes. */
  seconds: () => number;
  faultOf?: (id: string) => HubFault | undefined;
  /** Who may have what is not for everybody. */
  access?: { has: (id: string) => boolean; grant: (id: string) => Promise<void> };
}

const PACE_MS = 50;
const isToken = (token: string) => /^hf_\w{8,}$/.test(token);

/**
 * A model hub in small, on this machine alone: it lists files with their digests, sends any part of them, knows
 * accounts by their token, and has a page for each model where access is asked for.
 */
export class Hub {
  readonly #options: HubOptions;
  readonly #server = createServer((request, response) => {
    // Headers may already be out when something fails, so the connection is cut instead of
    // answered with an error.
    this.#answer(request, response).catch(() => response.destroy());
  });
  #address: Promise<string> | undefined;

  constructor(options: HubOptions) {
    this.#options = options;
    this.#server.unref();
  }

  /** It opens with its first use. */
  address(): Promise<string> {
    // Calls that come together share one promise, because a second listen on the same server would
    // throw. Port 0 lets the system pick a free one.
    return (this.#address ??= new Promise((resolve, reject) => {
      this.#server.once('error', reject);
      this.#server.listen(0, '127.0.0.1', () =>
        resolve(`http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`),
      );
    }));
  }

  close() {
    this.#server.close();
    // Closing the server leaves running downloads alone, and a silent one would hold its
    // connection open.
    this.#server.closeAllConnections();
  }

  async #answer(request: IncomingMessage, response: ServerResponse) {
    const path = decodeURIComponent(new URL(request.url ?? '/', 'http://hub').pathname);
    const json = (status: number, value: object) =>
      void response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(value));
    if (path === '/api/status') return json(200, { status: 'ok' });
    if (path === '/api/whoami')
      return isToken(bearerOf(request)) ? json(200, { name: 'practice-account' }) : json(401, {});

    // "/a/b/files/weights.bin" gives named "a/b" and file "weights.bin"; "/api/models/a/b" sets
    // listed. The fixed paths are tested earlier, since "/api/status" would also pass as a model's
    // name.
    const [, listed, named = '', file] = /^\/(api\/models\/)?([^/]+\/[^/]+)(?:\/files\/([^/]+))?$/.exec(path) ?? [];
    const parcel = this.#options.find(named);
    if (!parcel) return json(404, { error: 'There is no such model' });
    if (!listed && !file) return await this.#page(parcel, request, response);

    const fault = this.#options.faultOf?.(parcel.id) ?? {};
    if (fault.status) return json(fault.status, { error: 'As ordered' });
    if (parcel.gated && !isToken(bearerOf(request))) return json(401, { error: 'Sign in with a token' });
    // Without the access option nobody has access, so a gated parcel is refused even with a token.
    if (parcel.gated && !this.#options.access?.has(parcel.id)) return json(403, { error: 'Ask for access first' });
    const files = filesOf(parcel);
    if (listed) {
      const described = files.map(async (one) => ({
        path: one.path,
        size: one.size,
        sha256: await digestOfFile(parcel, one),
      }));
      return json(200, { id: parcel.id, files: await Promise.all(described) });
    }
    const wanted = files.find((one) => one.path === file);
    return wanted ? await this.#send(parcel, wanted, fault, request, response) : json(404, { error: 'No such file' });
  }

  async #send(parcel: Parcel, file: HubFile, fault: HubFault, request: IncomingMessage, response: ServerResponse) {
    // Only the open form "bytes=100-" is understood; any other range counts as 0 and brings the
    // whole file with status 200.
    const start = Number(/^bytes=(\d+)-$/.exec(request.headers.range ?? '')?.[1] ?? 0);
    if (start > file.size) return void response.writeHead(416).end();
    response.writeHead(start > 0 ? 206 : 200, {
      'content-length': file.size - start,
      ...(start > 0 && { 'content-range': `bytes ${start}-${file.size - 1}/${file.size}` }),
    });
    await pipeline(Readable.from(this.#paced(parcel, file, fault, start)), response);
  }

  /** As a line from far away brings it: bit by bit, and not always to the end. */
  async *#paced({ megabytes, line }: Parcel, { size, read }: HubFile, fault: HubFault, start: number) {
    const seconds = this.#options.seconds();
    const { cutAfter = line === 'drops' ? size / 4 : Infinity, silentAfter = Infinity } = fault;
    // Bytes for each step, reckoned from the whole parcel: 100 megabytes in 10 seconds make 524288
    // bytes every 50 ms. The lower bound on seconds keeps 0 from dividing.
    const step = Math.max(1, Math.round((megabytes * 2 ** 20 * PACE_MS) / 1000 / Math.max(seconds, 0.001)));
    let pauseAt = line === 'pauses' && start < size / 2 ? size / 2 : Infinity;
    for (let at = start; at < size; at += step) {
      // Counted from where this response began, so a client that resumes gets further each time. A
      // file that fits in one step arrives whole.
      if (at - start >= cutAfter) throw new Error('The line drops');
      if (at - start >= silentAfter) await new Promise(() => {});
      if (at >= pauseAt) {
        // One pause for each response; otherwise every later step would wait too.
        pauseAt = Infinity;
        await wait(seconds * 2000);
      }
      // Zeros keep the length right, so only the listed digest, made from the undamaged bytes,
      // gives the damage away.
      for (const piece of read(at, Math.min(at + step, size))) yield fault.damaged ? piece.fill(0) : piece;
      await wait(PACE_MS);
    }
  }

  async #page({ id, gated }: Parcel, request: IncomingMessage, response: ServerResponse) {
    if (request.method === 'POST') await this.#options.access?.grant(id);
    // Read after the grant, so the reply to the form already shows the new state.
    const open = !gated || this.#options.access?.has(id);
    const state = open
      ? '<p>Your account may download this model. Go back to Ondrelle and check the access.</p>'
      : '<p>This model is for accounts that have asked for it.</p><form method="post"><button>Ask for access</button></form>';
    response
      .writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'content-security-policy': "default-src 'none'" })
      .end(`<!doctype html><html lang="en"><title>${id}</title><h1>${id}</h1>${state}</html>`);
  }
}
