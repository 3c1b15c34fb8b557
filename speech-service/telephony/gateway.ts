import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { readText } from '#node/http/read-body.ts';
import { readAddress } from '../http/address.ts';
import { tooLarge } from '../refusal.ts';

/** What the provider asks for when something happens to a call. */
export interface Webhook {
  /** As it was sent. */
  path: string;
  fields: URLSearchParams;
  signature: string;
}

export interface WebhookAnswer {
  status: number;
  /** What the provider shall do with the call. */
  orders?: string;
}

export interface GatewayPorter {
  answer: (hook: Webhook) => Promise<WebhookAnswer>;
  /** Who takes the socket at this path; nobody refuses it. */
  admit: (path: string) => ((socket: WebSocket) => void) | undefined;
}

const HOST = '127.0.0.1';
const LARGEST_MESSAGE = 64 * 2 ** 10;
const SLOWEST_REQUEST_MS = 10_000;

/** The one port that a person's tunnel opens to the internet. It serves phone calls and nothing else. */
export class Gateway {
  readonly host = HOST;
  readonly port: number;
  readonly #porter: GatewayPorter;
  #server: Server | undefined;
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST_MESSAGE });

  constructor(port: number, porter: GatewayPorter) {
    this.port = port;
    this.#porter = porter;
  }

  get running() {
    return this.#server !== undefined;
  }

  get target() {
    return `http://${this.host}:${this.port}`;
  }

  async open(): Promise<void> {
    if (this.#server) return;
    const server = createServer((request, response) => {
      this.#serve(request).then(
        ({ status, orders }) => response.writeHead(status, { 'content-type': 'text/xml' }).end(orders),
        () => response.destroy(),
      );
    });
    server.requestTimeout = SLOWEST_REQUEST_MS;
    server.on('upgrade', this.#upgrade);
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject).listen(this.port, this.host, resolve);
    });
    this.#server = server;
  }

  /** Nobody else gets in; calls that are going on keep their sockets. */
  close() {
    this.#server?.close();
    this.#server?.closeAllConnections();
    this.#server = undefined;
  }

  async #serve(request: IncomingMessage): Promise<WebhookAnswer> {
    if (request.method !== 'POST') return { status: 404 };
    const text = await readText(request, LARGEST_MESSAGE, tooLarge);
    return await this.#porter.answer({
      path: request.url ?? '/',
      fields: new URLSearchParams(text),
      signature: request.headers['x-twilio-signature']?.toString() ?? '',
    });
  }

  #upgrade = (request: IncomingMessage, connection: Duplex, head: Buffer) => {
    connection.on('error', () => connection.destroy());
    const take = this.#porter.admit(readAddress(request.url).path);
    if (!take) return void connection.end('HTTP/1.1 403 Forbidden\r\nconnection: close\r\ncontent-length: 0\r\n\r\n');
    this.#sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => socket.terminate());
      take(socket);
    });
  };
}
