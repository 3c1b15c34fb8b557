import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Service } from '../service.ts';
import { MARKER } from './reply.ts';
import { readAddress } from './address.ts';
import { bearerOf, isFromOutside } from './access.ts';

export type Talk = (service: Service, socket: WebSocket, query: URLSearchParams) => void;

/** Opens a conversation on each socket path, for the same callers as the other routes. */
export function attachSockets(server: Server, service: Service, talks: Record<string, Talk>) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 4 * 2 ** 20 });
  server.on('upgrade', (request: IncomingMessage, connection: Duplex, head: Buffer) => {
    const { path, query } = readAddress(request.url);
    const talk = talks[path];
    if (!talk) return refuse(connection, '404 Not Found');
    const { masterKey } = service.conditions;
    const welcome =
      masterKey === undefined
        ? !isFromOutside(request, service.settings.pageOrigins)
        : service.sessions.redeem(query.get('ws_ticket') ?? '', path) || service.sessions.holds(bearerOf(request));
    if (!welcome) return refuse(connection, '403 Forbidden');
    sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => socket.terminate());
      talk(service, socket, query);
    });
  });
  return sockets;
}

const refuse = (connection: Duplex, status: string) =>
  void connection.end(`HTTP/1.1 ${status}\r\nconnection: close\r\ncontent-length: 0\r\n${MARKER}: built-in\r\n\r\n`);
