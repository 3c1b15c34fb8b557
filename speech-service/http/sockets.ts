/*
 * Opens WebSocket conversations on an existing HTTP server. `holdTalks` turns rows and their
 * functions into a table by path; on an upgrade request `attachSockets` looks the path up there,
 * asks `isWelcome`, and only then completes the handshake and starts the talk. A refused
 * connection gets a plain HTTP answer and no socket.
 */
import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import { PAGE_LANGUAGE_QUERY } from '#shared/wire/page-language.ts';
import type { QueryOf } from '#shared/wire/route.ts';
import type { SocketRow, ToldOn } from '#shared/wire/socket.ts';
import type { Service } from '../service.ts';
import { inLanguageOf } from '../texts.ts';
import { readAddress } from './address.ts';
import { readQuery } from './read-values.ts';

interface Line<Row> {
  readonly socket: WebSocket;
  readonly query: QueryOf<Row>;
  /** Of use only as long as the other side listens. */
  readonly tell: (message: ToldOn<Row>) => void;
}

export type Talk<Row> = (service: Service, line: Line<Row>) => void;

/** By the paths at which they are held. */
export type Talks = Readonly<Record<string, (service: Service, socket: WebSocket, query: URLSearchParams) => void>>;

/** Gives each row of the sockets its conversation, by the same name. */
export const holdTalks = <const Rows extends Readonly<Record<string, SocketRow>>>(
  rows: Rows,
  talks: { readonly [Name in keyof Rows]: Talk<Rows[Name]> },
): Talks =>
  Object.fromEntries(
    Object.entries(rows).map(([name, { path, query: asked = {} }]) => {
      const talk = talks[name] as unknown as Talk<SocketRow>;
      return [
        path,
        (service, socket, query) => {
          const tell = (message: unknown) => {
            // A message for a closing or closed socket is dropped without an error, so a talk may
            // go on telling after the other side has left.
            if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
          };
          talk(service, { socket, query: readQuery(asked, query), tell });
        },
      ];
    }),
  );

/** Opens a conversation on each socket path, for whoever is welcome. */
export function attachSockets(
  server: Server,
  service: Service,
  talks: Talks,
  isWelcome: (request: IncomingMessage, path: string, query: URLSearchParams) => boolean,
) {
  // Without a server of its own, the handshake waits until the checks below are through.
  // `maxPayload` comes to 4 × 1,048,576 = 4,194,304 bytes for a message; `ws` closes the
  // connection on a larger one.
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 4 * 2 ** 20 });
  server.on('upgrade', (request: IncomingMessage, connection: Duplex, head: Buffer) => {
    // Whoever has gone by the time that they are answered must not end the service.
    connection.on('error', () => connection.destroy());
    const { path, query } = readAddress(request.url);
    const talk = talks[path];
    if (!talk) return refuse(connection, '404 Not Found');
    if (!isWelcome(request, path, query)) return refuse(connection, '403 Forbidden');
    const begin = () =>
      sockets.handleUpgrade(request, connection, head, (socket) => {
        // An `error` event without a listener would be thrown and could end the process.
        socket.on('error', () => socket.terminate());
        talk(service, socket, query);
      });
    const language = query.get(PAGE_LANGUAGE_QUERY) ?? request.headers['accept-language'];
    inLanguageOf(language, service.conditions.texts, begin).catch(() => connection.destroy());
  });
  return sockets;
}

/**
 * An upgrade hands over the bare connection and no `ServerResponse`, so the status line and
 * headers are written by hand.
 */
const refuse = (connection: Duplex, status: string) =>
  void connection.end(
    `HTTP/1.1 ${status}\r\nconnection: close\r\ncontent-length: 0\r\n${BACKEND_MARKER}: built-in\r\n\r\n`,
  );
