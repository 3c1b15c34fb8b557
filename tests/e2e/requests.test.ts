/*
 * Checks how requests under /api travel from the page to a backend and back, with a plain HTTP
 * server in the backend's place. One application and one page serve all tests, and a test sets
 * `answer` to decide what the server does before the page fetches. The order of the tests matters:
 * the first needs the port to be free and opens the server at its end, and the later ones depend
 * on that.
 */
import { createServer, type IncomingMessage, type RequestListener } from 'node:http';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startApp, until, type App } from '#tests/support/app.ts';

let app: App;
let page: Page;
let answer: RequestListener;
/** The host and the page ask it for other things at any time: those are none of the tests'. */
const backend = createServer((request, response) => {
  if (request.url?.startsWith('/test/')) answer(request, response);
  else response.writeHead(404).end();
});
beforeAll(async () => {
  app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  page = await app.page();
});
afterAll(() => {
  // `close` alone waits for open connections to end, so these are cut first.
  backend.closeAllConnections();
  backend.close();
});

test('without a backend the page is told so in its own form', async () => {
  const got = await page.evaluate(async () => {
    const response = await fetch('/api/history?limit=1');
    return { status: response.status, type: response.headers.get('content-type'), body: await response.text() };
  });
  expect(got).toEqual({
    status: 503,
    type: 'application/json; charset=utf-8',
    body: JSON.stringify({ detail: `Backend unreachable: connect ECONNREFUSED 127.0.0.1:${app.port}` }),
  });
  // Starts listening after the refused connection has been checked.
  await new Promise<void>((listening) => backend.listen(app.port, '127.0.0.1', listening));
});

test('an answer arrives piece by piece, while the backend is still writing it', async () => {
  let first: ((text: string) => void) | undefined;
  // The stream's second piece is sent when the page asks for /test/go-on, which it does after
  // reading the first. If 'one' were held back until the answer was complete, that first read
  // would never finish.
  answer = (request, response) => {
    if (request.url === '/test/go-on') {
      first?.('two');
      return response.end();
    }
    response.write('one');
    first = (text) => response.end(text);
  };
  const pieces = await page.evaluate(async () => {
    const reader = (await fetch('/api/test/stream')).body!.pipeThrough(new TextDecoderStream()).getReader();
    const one = await reader.read();
    await fetch('/api/test/go-on');
    return [one.value, (await reader.read()).value];
  });
  expect(pieces).toEqual(['one', 'two']);
});

test('an upload reaches the backend while the page is still sending it', async () => {
  const arrived: string[] = [];
  answer = (request, response) => {
    request.on('data', (part: Buffer) => arrived.push(part.toString()));
    // The separator shows how the body was cut: 'one|two' means two arrivals, 'onetwo' a single
    // one.
    request.on('end', () => response.end(arrived.join('|')));
  };
  const upload = page.evaluate(async () => {
    const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>();
    const writer = writable.getWriter();
    // Put on window so that a later evaluate can call it while this one is still waiting for the
    // answer.
    (window as unknown as { go: () => void }).go = () => {
      void writer.write(new TextEncoder().encode('two')).then(() => writer.close());
    };
    // Not awaited: the write settles when something reads the stream, and that begins with the
    // fetch below.
    void writer.write(new TextEncoder().encode('one'));
    return await (
      await fetch('/api/test/convert', { method: 'POST', body: readable, duplex: 'half' } as RequestInit)
    ).text();
  });
  // The second piece isn't written before the first has reached the backend, so an upload
  // collected in full before being sent on would get stuck here.
  await until('the first piece', () => arrived.length === 1);
  await page.evaluate(() => (window as unknown as { go: () => void }).go());
  expect(await upload).toBe('one|two');
});

test('what the page gives up ends at the backend as well', async () => {
  let ended = false;
  answer = (_, response) => {
    response.write('…');
    // The handler never ends the response, so 'close' has to come from the connection being given
    // up.
    response.on('close', () => (ended = true));
  };
  await page.evaluate(async () => {
    const abort = new AbortController();
    // The fetch settles as soon as the headers are there, so the abort hits a body still under
    // way.
    await fetch('/api/test/long', { signal: abort.signal });
    abort.abort();
  });
  await until('the end of the request', () => ended);
});

test('a part of a file comes as a part', async () => {
  let seen: IncomingMessage['headers'] = {};
  answer = (request, response) => {
    seen = request.headers;
    // Both ends of the range count: bytes 2 to 4 of ten are the three in 'cde'.
    response.writeHead(206, { 'content-range': 'bytes 2-4/10', 'accept-ranges': 'bytes' }).end('cde');
  };
  const part = await page.evaluate(async () => {
    const response = await fetch('/api/test/take.wav', { headers: { range: 'bytes=2-4', authorization: 'mine' } });
    return [response.status, response.headers.get('content-range'), await response.text()];
  });
  expect(part).toEqual([206, 'bytes 2-4/10', 'cde']);
  expect(seen).toMatchObject({ range: 'bytes=2-4', 'x-ondrelle-desktop-origin': 'app://ondrelle' });
  // The page did send an authorization header, and it must not get this far.
  expect(seen.authorization).toBeUndefined();
  expect(seen.cookie).toBeUndefined();
});

test.each([{ length: undefined }, { length: 1000 }])(
  'an answer that breaks off is an error: %o',
  async ({ length }) => {
    answer = (_, response) => {
      // With a length, 10 of 1000 announced bytes arrive. Without one the body is chunked and its
      // closing chunk is missing.
      if (length) response.setHeader('content-length', length);
      response.write('half of it', () => setTimeout(() => response.destroy(), 50));
    };
    const result = await page.evaluate(async () => {
      const response = await fetch('/api/test/broken');
      // Either outcome becomes a string, so an answer wrongly taken as whole shows up in the
      // comparison with its text.
      return await response.text().then(
        (text) => `complete: ${text}`,
        (error: Error) => error.name,
      );
    });
    expect(result).toBe('TypeError');
  },
);
