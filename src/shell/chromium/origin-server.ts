import {
  constants,
  createSecureServer,
  type Http2SecureServer,
  type Http2ServerRequest,
  type Http2ServerResponse,
  type ServerHttp2Session,
} from 'node:http2';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { sameText } from '#node/same-text.ts';
import { APP_ORIGIN, BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import type { SocketRequest } from '../port.ts';
import { WAITING_PATH } from './addresses.ts';
import { ORIGIN_COOKIE, ORIGIN_HOST, type Origin } from './origin.ts';
import { PARCELS_PATH, type Parcels } from './parcels.ts';
import { readBody, readWhole, writeBody } from './bodies.ts';

/** Set by a connection's own protocol: HTTP/2 refuses them in an answer. */
const CONNECTION_HEADERS = ['connection', 'keep-alive', 'proxy-connection', 'transfer-encoding', 'upgrade'];
/** The origin's one cookie opens it, and what the page keeps there is the user's: no answer may touch either. */
const STORAGE_HEADERS = ['set-cookie', 'clear-site-data'];
const DROPPED_HEADERS = new Set([...CONNECTION_HEADERS, ...STORAGE_HEADERS]);

export interface OriginHandlers {
  request?: (request: Request) => Promise<Response>;
  socket?: (request: SocketRequest, socket: Duplex, head: Buffer) => void;
}

interface BrowserSide {
  waitingDocument(): string;
  /** Gives it the cookie anew. */
  admitAgain(): Promise<void>;
}

/**
 * The page's own origin: a server on loopback that only the application's browser can use. HTTP/2, since over
 * HTTP/1.1 six open streams or media elements would stop every other request of the page.
 */
export class OriginServer {
  readonly #token: string;
  readonly #server: Http2SecureServer;
  readonly #handlers: OriginHandlers;
  readonly #parcels: Parcels;
  readonly #documentHeaders: Record<string, string>;
  readonly #browser: BrowserSide;

  constructor(
    { certificate, token }: Origin,
    handlers: OriginHandlers,
    parcels: Parcels,
    documentHeaders: Record<string, string>,
    browser: BrowserSide,
  ) {
    this.#browser = browser;
    this.#handlers = handlers;
    this.#parcels = parcels;
    this.#documentHeaders = documentHeaders;
    this.#token = token;
    this.#server = createSecureServer({
      key: certificate.key,
      cert: certificate.cert,
      // It asks nobody for a certificate: reading the known authorities would only delay the first screen.
      ca: [],
      allowHTTP1: true,
      // The lightest one that the browser speaks: everything that the page loads passes through it.
      ciphers: 'TLS_AES_128_GCM_SHA256',
      minVersion: 'TLSv1.3',
      settings: { initialWindowSize: 4 << 20, maxConcurrentStreams: 1000, maxFrameSize: 1 << 20 },
    });
    this.#server.on('session', (session: ServerHttp2Session) => session.setLocalWindowSize(16 << 20));
    this.#server.on('sessionError', () => {});
    this.#server.on('request', (request, response) => {
      this.#answer(request, response).catch(() => response.stream.close(constants.NGHTTP2_INTERNAL_ERROR));
    });
    this.#server.on('upgrade', (request: Http2ServerRequest, socket: Duplex, head: Buffer) =>
      this.#upgrade(request, socket, head),
    );
  }

  accept(socket: Socket): void {
    this.#server.emit('connection', socket);
  }

  /** Any program of this machine can reach the port, and any site in the browser can name the origin. */
  #isOwn({ headers }: Http2ServerRequest): boolean {
    if ((headers[':authority'] ?? headers.host) !== ORIGIN_HOST) return false;
    return ['same-origin', 'none', undefined].includes(headers['sec-fetch-site'] as string | undefined);
  }

  #admits(request: Http2ServerRequest): boolean {
    const cookie = (request.headers.cookie ?? '').split('; ').find((pair) => pair.startsWith(`${ORIGIN_COOKIE}=`));
    return this.#isOwn(request) && sameText(cookie?.slice(ORIGIN_COOKIE.length + 1) ?? '', this.#token);
  }

  async #answer(incoming: Http2ServerRequest, outgoing: Http2ServerResponse): Promise<void> {
    if (incoming.url === WAITING_PATH) {
      outgoing.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(this.#browser.waitingDocument());
      return;
    }
    // The browser itself speaks HTTP/2 here; only its sockets arrive over HTTP/1.1.
    if (incoming.httpVersionMajor !== 2 || !this.#admits(incoming)) {
      const hasLostIt = incoming.headers['sec-fetch-mode'] && !incoming.headers.cookie && this.#isOwn(incoming);
      if (hasLostIt) await this.#browser.admitAgain();
      outgoing.writeHead(hasLostIt ? 307 : 403, hasLostIt ? { location: incoming.url } : {}).end();
      return;
    }
    if (incoming.url.startsWith(PARCELS_PATH)) return this.#exchangeParcel(incoming, outgoing);

    const { stream } = incoming;
    const abort = new AbortController();
    stream.on('aborted', () => abort.abort());
    const bodiless = incoming.method === 'GET' || incoming.method === 'HEAD';
    const request = new Request(APP_ORIGIN + incoming.url, {
      method: incoming.method,
      headers: requestHeaders(incoming),
      signal: abort.signal,
      ...(bodiless ? {} : { body: readBody(stream), duplex: 'half' }),
    });
    const response = (await this.#handlers.request?.(request)) ?? new Response('Not found', { status: 404 });
    if (stream.destroyed) {
      await response.body?.cancel();
      return;
    }
    outgoing.writeHead(response.status, this.#responseHeaders(response));
    if (response.body && incoming.method !== 'HEAD') await writeBody(response.body, stream);
    else {
      await response.body?.cancel();
      outgoing.end();
    }
    // The page hears of an answer only when its whole upload has gone, so one that nobody wanted is let run out.
    if (request.body && !request.body.locked) await request.body.cancel();
  }

  #responseHeaders(response: Response): Record<string, string> {
    const headers: Record<string, string> = {};
    for (const [name, value] of response.headers) {
      if (!DROPPED_HEADERS.has(name)) headers[name] = value;
    }
    const isDocument = response.headers.get('content-type')?.startsWith('text/html');
    return isDocument ? { ...this.#documentHeaders, ...headers } : headers;
  }

  async #exchangeParcel(incoming: Http2ServerRequest, outgoing: Http2ServerResponse): Promise<void> {
    const id = incoming.url.slice(PARCELS_PATH.length);
    if (incoming.method === 'POST') {
      this.#parcels.put(await readWhole(incoming.stream), id);
      outgoing.writeHead(204).end();
      return;
    }
    const bytes = this.#parcels.take(id);
    if (!bytes) {
      outgoing.writeHead(404).end();
      return;
    }
    outgoing.writeHead(200, { 'cache-control': 'no-store', 'content-length': bytes.length });
    await writeBody(new Blob([bytes]).stream(), outgoing.stream);
  }

  #upgrade(request: Http2ServerRequest, socket: Duplex, head: Buffer): void {
    socket.on('error', () => socket.destroy());
    if (!this.#admits(request) || request.headers.origin !== BROWSER_ORIGIN || !this.#handlers.socket) {
      socket.end('HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\nConnection: close\r\n\r\n');
      return;
    }
    this.#handlers.socket({ url: APP_ORIGIN + request.url, headers: request.headers }, socket, head);
  }
}

function requestHeaders(incoming: Http2ServerRequest): [string, string][] {
  const headers: [string, string][] = [];
  for (let at = 0; at < incoming.rawHeaders.length; at += 2) {
    const name = incoming.rawHeaders[at]!;
    if (!name.startsWith(':') && name !== 'cookie') headers.push([name, incoming.rawHeaders[at + 1]!]);
  }
  return headers;
}
