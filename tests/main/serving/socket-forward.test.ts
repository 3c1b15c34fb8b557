import http from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { installSocketForward } from '#main/serving/socket-forward.ts';
import type { ShellScheme, SocketRequest } from '#shell/port.ts';

const backend = http.createServer((_, response) => response.writeHead(403).end('no'));
const sockets = new WebSocketServer({ noServer: true });
let seen: http.IncomingMessage;
let base: string;
const page = http.createServer();
let pageUrl: string;
const listen = (server: http.Server) =>
  new Promise<string>((done) =>
    server.listen(0, '127.0.0.1', () => done(`127.0.0.1:${(server.address() as AddressInfo).port}`)),
  );

beforeAll(async () => {
  backend.on('upgrade', (request, socket, head) => {
    seen = request;
    // An upgrade event comes with a bare socket and no response object, so the refusal is written
    // out as HTTP by hand.
    if (request.url?.includes('refuse')) return void socket.end('HTTP/1.1 403 Forbidden\r\ncontent-length: 0\r\n\r\n');
    sockets.handleUpgrade(request, socket, head, (connection) => {
      connection.on('message', (data, binary) => connection.send(data, { binary }));
    });
  });
  base = `http://${await listen(backend)}`;
  const scheme = {
    handleSocket: (handler: (request: SocketRequest, socket: Duplex, head: Buffer) => void) =>
      page.on('upgrade', (request, socket, head) =>
        handler({ url: `app://ondrelle${request.url}`, headers: request.headers }, socket, head),
      ),
  };
  installSocketForward(scheme as unknown as ShellScheme, {
    get baseUrl() {
      return base;
    },
    requestHeaders: { 'X-Ondrelle-Desktop-Origin': 'app://ondrelle' },
  });
  pageUrl = `ws://${await listen(page)}`;
});
afterAll(() => {
  // Upgraded connections would otherwise stay open and keep the servers from closing.
  for (const client of sockets.clients) client.terminate();
  backend.close();
  page.close();
});

test('messages pass both ways under the application’s own origin, and the end of one side ends the other', async () => {
  const socket = new WebSocket(`${pageUrl}/ws/events?ws_ticket=t`, { origin: 'https://ondrelle.localhost' });
  await new Promise((done) => socket.on('open', done));
  expect(seen.url).toBe('/ws/events?ws_ticket=t');
  expect(seen.headers).toMatchObject({ origin: 'app://ondrelle', 'x-ondrelle-desktop-origin': 'app://ondrelle' });
  const echo = new Promise<Buffer>((done) => socket.on('message', (data) => done(data as Buffer)));
  // Too large for one ordinary socket read, so the frame has to survive being passed on in pieces.
  const sent = Buffer.alloc(300_000, 7);
  socket.send(sent);
  expect((await echo).equals(sent)).toBe(true);
  const closed = new Promise<number>((done) => socket.on('close', done));
  // The backend closes with a code of its own, and the page's socket must see that same code.
  for (const client of sockets.clients) client.close(1013);
  expect(await closed).toBe(1013);
});

// The backend would accept the first two upgrades, so their 404 can only come from the forwarder;
// the 403 is the backend's own answer passed back.
test.each([
  ['/ws/other', 404],
  ['/ws/events/', 404],
  ['/ws/events?refuse', 403],
])('%s is answered with %i', async (path, status) => {
  const socket = new WebSocket(pageUrl + path);
  const error = await new Promise<Error>((done) => socket.on('error', done));
  expect(error.message).toBe(`Unexpected server response: ${status}`);
});

test('without a backend the page’s socket fails at once', async () => {
  const before = base;
  base = 'http://127.0.0.1:1';
  const socket = new WebSocket(`${pageUrl}/ws/tts`);
  const error = await new Promise<Error>((done) => socket.on('error', done));
  expect(error.message).toBe('Unexpected server response: 503');
  // No hook resets `base` in these tests, so it is put back by hand.
  base = before;
});
