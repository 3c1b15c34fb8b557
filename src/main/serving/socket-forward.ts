/*
 * Carries a WebSocket from the page to the backend by repeating its handshake over a new HTTP
 * request. The backend's answer goes back as raw text, and after an upgrade the two sockets are
 * piped into each other without reading the frames. Either side's end brings down the other.
 */
import http from 'node:http';
import https from 'node:https';
import type { Duplex } from 'node:stream';
import { backendPath, type BackendTarget } from '#main/backend/ask-backend.ts';
import type { ShellScheme } from '#shell/port.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import { isSocketPath } from './socket-address.ts';

/**
 * Pipes the page's sockets on to the backend. The page is a secure one, so the browser would refuse it a plain socket to
 * a backend on another machine.
 */
export function installSocketForward(scheme: ShellScheme, backend: BackendTarget): void {
  scheme.handleSocket((request, socket, head) => {
    socket.on('error', () => socket.destroy());
    const url = new URL(request.url);
    if (!isSocketPath(url.pathname)) return refuse(socket, '404 Not Found');

    const target = backendPath(backend.baseUrl, url.pathname);
    target.search = url.search;
    const headers: http.OutgoingHttpHeaders = { ...backend.requestHeaders, origin: APP_ORIGIN };
    for (const [name, value] of Object.entries(request.headers)) {
      // The backend derives its accept value from the page's own `sec-websocket-key`, so these
      // headers have to pass unchanged or the browser rejects the handshake.
      if (name.startsWith('sec-websocket-') && value !== undefined) headers[name] = value;
    }
    headers['connection'] = 'Upgrade';
    headers['upgrade'] = 'websocket';

    const upstream = (target.protocol === 'https:' ? https : http).request(target, { headers, agent: false });
    socket.on('close', () => upstream.destroy());
    upstream.on('error', () => refuse(socket, '503 Service Unavailable'));
    // A backend that declines the upgrade answers like any HTTP server, and the page's socket
    // receives that answer in place of a 101.
    upstream.on('response', (answer) => {
      socket.write(answerHead(answer));
      answer.pipe(socket);
    });
    upstream.on('upgrade', (answer, backendSocket, backendHead) => {
      for (const [one, other] of [
        [socket, backendSocket],
        [backendSocket, socket],
      ] as const) {
        one.on('error', () => other.destroy());
        one.on('close', () => other.destroy());
      }
      socket.write(answerHead(answer));
      // Bytes that arrived together with either handshake are already out of the sockets. They
      // have to be written before the piping starts, or the first frames would be lost or out of
      // order.
      socket.write(backendHead);
      backendSocket.write(head);
      socket.pipe(backendSocket).pipe(socket);
    });
    upstream.end();
  });
}

function answerHead({ statusCode, statusMessage, rawHeaders }: http.IncomingMessage): string {
  let text = `HTTP/1.1 ${statusCode} ${statusMessage}\r\n`;
  for (let i = 0; i + 1 < rawHeaders.length; i += 2) text += `${rawHeaders[i]}: ${rawHeaders[i + 1]}\r\n`;
  return `${text}\r\n`;
}

function refuse(socket: Duplex, status: string): void {
  // A socket that has ended or was destroyed can take no answer, and is left alone.
  if (socket.writable) socket.end(`HTTP/1.1 ${status}\r\nconnection: close\r\ncontent-length: 0\r\n\r\n`);
}
