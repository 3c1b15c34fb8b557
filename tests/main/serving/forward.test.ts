import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { installAppProtocol } from '#main/serving/forward.ts';
import { PageFiles } from '#main/serving/page-files.ts';
import type { ShellScheme } from '#shell/port.ts';

/**
 * Looked up anew for each request by the wrapper given to createServer, so a test can replace it
 * while the server keeps running.
 */
let answer: http.RequestListener;
const server = http.createServer((request, response) => answer(request, response));
const folder = mkdtempSync(join(tmpdir(), 'forward-'));
let base = '';
let ask: (request: Request) => Promise<Response>;
const get = (path: string, init?: RequestInit) => ask(new Request(`app://ondrelle${path}`, init));

beforeAll(async () => {
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  mkdirSync(join(folder, 'page/assets'), { recursive: true });
  writeFileSync(join(folder, 'page/index.html'), '<p>page</p>');
  writeFileSync(join(folder, 'page/assets/a.js'), 'export {}');
  // Lies beside the `page` folder, not in it, so it is reached only if a path climbs out with
  // `..`.
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  // Installing the protocol calls `handle` once, which fills `ask`; until beforeAll has run, `get`
  // has nothing to call.
  const scheme = { handle: (handler: typeof ask) => void (ask = handler) };
  installAppProtocol(scheme as unknown as ShellScheme, new PageFiles(join(folder, 'page')), {
    // A getter, not a fixed value: the port is known only after listening, and the last test moves
    // `base` to a dead address after installation.
    get baseUrl() {
      return base;
    },
    requestHeaders: { 'X-Ondrelle-Desktop-Origin': 'app://ondrelle' },
  });
});
// Restores the address before each test, since a test may have changed it. beforeAll has finished
// listening by then, so address() gives a real port.
beforeEach(() => void (base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`));
afterAll(() => {
  // close() alone waits for connections that are still open, which the broken-off and aborted
  // answers may leave behind.
  server.closeAllConnections();
  server.close();
  rmSync(folder, { recursive: true });
});

// A path without a matching file gets index.html if it looks like a route, as '/settings/engines'
// does, but a missing asset gets 404. '/apix' shows that the prefix counts only as a whole
// segment. A lone '%' and an encoded null byte are bad requests. '%2F' keeps the URL parser from
// resolving the `..`, so the climbing path arrives intact at the file lookup.
test.each([
  ['/', 200, '<p>page</p>', 'text/html; charset=utf-8'],
  ['/settings/engines', 200, '<p>page</p>', 'text/html; charset=utf-8'],
  ['/apix', 200, '<p>page</p>', 'text/html; charset=utf-8'],
  ['/assets/a.js', 200, 'export {}', 'text/javascript; charset=utf-8'],
  ['/assets/b.js', 404, 'Not found', 'text/plain; charset=utf-8'],
  ['/%', 400, 'Bad request', 'text/plain; charset=utf-8'],
  ['/a%00', 400, 'Bad request', 'text/plain; charset=utf-8'],
  ['/..%2Fsecret.txt', 404, 'Not found', 'text/plain; charset=utf-8'],
])('page files: %s answers %i', async (path, status, body, type) => {
  const response = await get(path);
  expect([response.status, await response.text(), response.headers.get('content-type')]).toEqual([status, body, type]);
});

test('the running page keeps its parts while an update takes their place', async () => {
  const place = join(folder, 'updated');
  mkdirSync(place);
  writeFileSync(join(place, 'index.html'), 'old');
  writeFileSync(join(place, 'part.js'), 'old part');
  const files = new PageFiles(place);
  // Must come before the folder changes: the reads below expect the old contents, although part.js
  // is deleted and index.html replaced by then.
  await files.keep();
  rmSync(join(place, 'part.js'));
  writeFileSync(join(place, 'new.html'), 'new');
  renameSync(join(place, 'new.html'), join(place, 'index.html'));
  const read = async (path: string) => await (await files.answer(path)).text();
  // The same part is asked for twice at once and once more afterwards, so one reading must not use
  // up what was kept.
  expect(await Promise.all(['/', '/part.js', '/part.js'].map(read))).toEqual(['old', 'old part', 'old part']);
  expect(await read('/part.js')).toBe('old part');
});

test('another host name of the scheme has nothing', async () => {
  expect((await ask(new Request('app://other/index.html'))).status).toBe(404);
});

test('the backend sees the path without its prefix, the page’s own headers and the host’s word for the origin', async () => {
  answer = (request, response) => response.end(JSON.stringify({ url: request.url, headers: request.headers }));
  const seen = (await (
    await get('/api/history?limit=2&q=%20', {
      headers: {
        authorization: 'Bearer of-the-page',
        'x-ondrelle-desktop-origin': 'https://elsewhere.test',
        origin: 'https://elsewhere.test',
        'sec-fetch-mode': 'cors',
        cookie: 'a=b',
        range: 'bytes=0-',
        'x-custom': 'one, two',
      },
    })
  ).json()) as { url: string; headers: Record<string, string> };
  expect(seen.url).toBe('/history?limit=2&q=%20');
  expect(seen.headers).toEqual({
    host: base.slice(7),
    connection: 'close',
    'accept-encoding': 'identity',
    range: 'bytes=0-',
    'x-custom': 'one, two',
    'x-ondrelle-desktop-origin': 'app://ondrelle',
  });
  // Nothing is left of the path once /api is taken off, so a bare '/' has to take its place before
  // the query.
  expect(((await (await get('/api?a=1')).json()) as { url: string }).url).toBe('/?a=1');
});

test('bodies stream both ways', async () => {
  answer = (request, response) => void request.pipe(response);
  // Replaced inside `start`, which the ReadableStream constructor runs synchronously, so the real
  // function is in place before the first send.
  let send: (text: string | null) => void = () => {};
  const body = new ReadableStream({
    start: (controller) =>
      void (send = (text) => (text === null ? controller.close() : controller.enqueue(new TextEncoder().encode(text)))),
  });
  // fetch demands `duplex: 'half'` for a body that is a stream; the cast is there because the
  // option is not in the type used.
  const response = get('/api/convert', { method: 'POST', body, duplex: 'half' } as RequestInit);
  send('first');
  const reader = (await response).body!.getReader();
  const text = async () => new TextDecoder().decode((await reader.read()).value);
  expect(await text()).toBe('first');
  // Sent only after 'first' has come back, so a forwarder that collected the whole body before
  // passing it on would hang here.
  send('second');
  expect(await text()).toBe('second');
  send(null);
  expect((await reader.read()).done).toBe(true);
});

test('a page that gives up, before or within the answer, ends the backend’s work', async () => {
  // In the first round the page gives up while no headers have been sent; in the second the answer
  // has begun and its body is unread.
  for (const headersFirst of [false, true]) {
    let arrived = () => {};
    const arrival = new Promise<void>((done) => void (arrived = done));
    const ended = new Promise<void>((done) => {
      answer = (_, response) => {
        response.on('close', done);
        if (headersFirst) response.write('part');
        arrived();
      };
    });
    const abort = new AbortController();
    const response = get('/api/generate', { method: 'POST', body: 'x', signal: abort.signal });
    // Waiting for `response` in the first round would never end, because the backend sends
    // nothing; `arrival` tells that the request has at least reached it.
    await (headersFirst ? response : arrival);
    abort.abort();
    await ended;
    // Even when given up before the headers, the handler's promise must resolve; a rejection would
    // fail the test here.
    await response;
  }
});

test('an answer that breaks off is an error, not an end', async () => {
  answer = (_, response) => {
    response.writeHead(200, { 'content-length': '1000' });
    // Four of the promised 1000 bytes go out, and the reset waits 20 ms so that headers and first
    // bytes can get through. The answer then exists, and the fault must show while its body is
    // read.
    response.write('part', () => setTimeout(() => response.socket?.resetAndDestroy(), 20));
  };
  const response = await get('/api/audio/1');
  await expect(response.text()).rejects.toThrow();
});

test('statuses and headers pass, ranges included; a document among them has no rights of the page', async () => {
  answer = (_, response) => {
    response.writeHead(206, {
      'content-range': 'bytes 0-3/9',
      'x-kestrane-backend': '1',
      'set-cookie': ['a=1', 'b=2'],
    });
    response.end('part');
  };
  const response = await get('/api/audio/1');
  expect(response.status).toBe(206);
  expect(response.headers.get('content-range')).toBe('bytes 0-3/9');
  // Two cookies must stay two headers; joined into one string they could not be told apart
  // reliably.
  expect(response.headers.getSetCookie()).toEqual(['a=1', 'b=2']);
  expect(response.headers.get('content-security-policy')).toBe('sandbox');
  // A Response with status 204 may not be built with a body, not even an empty stream, so this
  // status needs its own treatment on the way.
  answer = (_, nothing) => nothing.writeHead(204).end();
  expect((await get('/api/x', { method: 'DELETE' })).status).toBe(204);
});

test('redirects are followed for plain requests and refused for uploads', async () => {
  // The location is a path of the backend, without /api. A 307 asks for the same method and body
  // again; a GET can do that, whereas the POST is answered with 503.
  answer = (request, response) =>
    request.url === '/end' ? response.end('end') : response.writeHead(307, { location: '/end' }).end();
  expect(await (await get('/api/start')).text()).toBe('end');
  const upload = await get('/api/dub/upload', { method: 'POST', body: 'x' });
  expect([upload.status, await upload.json()]).toEqual([
    503,
    { detail: expect.stringMatching(/^Backend unreachable: /) as string },
  ]);
});

test('without a backend the page gets 503 with the reason', async () => {
  // Nothing is expected to listen on this port, so the connection is refused at once and the
  // reason ends up in `detail`.
  base = 'http://127.0.0.1:1';
  const response = await get('/api/health');
  expect(response.status).toBe(503);
  expect(response.headers.get('content-type')).toBe('application/json; charset=utf-8');
  expect(await response.json()).toEqual({ detail: 'Backend unreachable: connect ECONNREFUSED 127.0.0.1:1' });
});
