import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import type { Service } from '../service.ts';
import { readAddress } from './address.ts';

export type Talk = (service: Service, socket: WebSocket, query: URLSearchParams) => void;

export type Talks = Readonly<Record<string, Talk>>;

/** Opens a conversation on each socket path, for whoever is welcome. */
export function attachSockets(
  server: Server,
  service: Service,
  talks: Talks,
  isWelcome: (request: IncomingMessage, path: string, query: URLSearchParams) => boolean,
) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 4 * 2 ** 20 });
  server.on('upgrade', (request: IncomingMessage, connection: Duplex, head: Buffer) => {
    const { path, query } = readAddress(request.url);
    const talk = talks[path];
    if (!talk) return refuse(connection, '404 Not Found');
    if (!isWelcome(request, path, query)) return refuse(connection, '403 Forbidden');
    sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => socket.terminate());
      talk(service, socket, query);
    });
  });
  return sockets;
}

const refuse = (connection: Duplex, status: string) =>
  void connection.end(
    `HTTP/1.1 ${status}\r\nconnection: close\r\ncontent-length: 0\r\n${BACKEND_MARKER}: built-in\r\n\r\n`,
  );
