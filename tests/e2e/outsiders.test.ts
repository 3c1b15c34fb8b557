/*
 * Checks who can reach the application's page server, its backend and its bridge. The app runs
 * without a backend of its own, and a server of the test listens on that port instead and notes
 * each path asked of it except /health. The tests then try from another process, from another site
 * in the same browser and from a frame inside the page. They share one app and page, and the first
 * two require the list of noted paths to be empty.
 */
import { createServer } from 'node:http';
import { request } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { processesWith } from '#tests/support/processes.ts';

let app: App;
let page: Page;
const reached: string[] = [];
const backend = createServer((incoming, response) => {
  // The host itself looks for a backend there.
  if (incoming.url !== '/health') reached.push(incoming.url ?? '');
  // A word that is easy to recognise, should an answer ever get through to the one who asked.
  response.end('secret');
});
const site = createServer((_, response) => response.setHeader('content-type', 'text/html').end('<p>another site'));

beforeAll(async () => {
  app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  page = await app.page();
  // The app must be up first, since its port is known only then.
  await new Promise<void>((done) => backend.listen(app.port, '127.0.0.1', done));
  // Port 0 lets the system choose a free one, which is read from site.address() later.
  await new Promise<void>((done) => site.listen(0, '127.0.0.1', done));
});
afterAll(() => {
  for (const server of [backend, site]) {
    // close() alone would wait for connections that browsers keep open.
    server.closeAllConnections();
    server.close();
  }
});

test('another process gets nothing from the page’s server', async () => {
  // The port of the page's server is taken from the command line of a running process, where a MAP
  // rule sends ondrelle.localhost to it.
  const port = processesWith(app.folders.root)
    .map(({ command }) => /MAP ondrelle\.localhost 127\.0\.0\.1:(\d+)/.exec(command)?.[1])
    .find(Boolean)!;
  const ask = (path: string) =>
    new Promise<number | undefined>((done, fail) => {
      // The host header is the right one and the certificate is not checked, so the 403 comes
      // neither from a wrong name nor from a failed handshake.
      const options = {
        host: '127.0.0.1',
        port,
        path,
        rejectUnauthorized: false,
        headers: { host: 'ondrelle.localhost' },
      };
      // resume() discards the body, since only the status matters and an unread body would hold
      // the connection.
      request(options, (response) => done(response.resume().statusCode))
        .on('error', fail)
        .end();
    });
  expect([await ask('/index.html'), await ask('/api/history')]).toEqual([403, 403]);
  expect(reached).toEqual([]);
});

test('another site in the same browser can neither read, send, connect nor show the application', async () => {
  // A page of the same context shares cookies and storage areas with the application's page, as
  // another tab would.
  const other = await page.context().newPage();
  await other.goto(`http://127.0.0.1:${(site.address() as AddressInfo).port}/`);
  const tried = await other.evaluate(async () => {
    const own = 'https://ondrelle.localhost';
    const failed = () => 'refused';
    const frame = document.createElement('iframe');
    const loaded = new Promise((done) => (frame.onload = done));
    frame.src = `${own}/index.html`;
    document.body.append(frame);
    await loaded;
    return {
      read: await fetch(`${own}/api/history`).then((answer) => answer.text(), failed),
      send: await fetch(`${own}/api/generate`, { method: 'POST', mode: 'no-cors', body: 'x' }).then(
        () => 'sent',
        failed,
      ),
      connect: await new Promise((done) => {
        const socket = new WebSocket('wss://ondrelle.localhost/ws/events');
        socket.onopen = () => done('open');
        socket.onerror = () => done('refused');
      }),
      bridge: typeof window.ondrelle,
    };
  });
  // The outcome of send is left out: a no-cors request may resolve without telling what happened.
  // Whether it got through is judged by reached, below.
  expect(tried).toMatchObject({ read: 'refused', connect: 'refused', bridge: 'undefined' });
  // Of the frames here only the embedded one has a parent. It may exist, but must not contain the
  // application's root element.
  const framed = other.frames().find((frame) => frame.parentFrame());
  expect(await framed!.evaluate(() => document.getElementById('root'))).toBeNull();
  expect(reached).toEqual([]);
  await other.close();
});

test('a frame inside the page has no bridge, and its calls by hand are refused', async () => {
  const answers = await page.evaluate(async () => {
    // A frame without an address shares the page's origin, so the page can reach into its window.
    const frame = document.body.appendChild(document.createElement('iframe'));
    const inner = frame.contentWindow as unknown as Record<string, unknown>;
    const door = Object.getOwnPropertyNames(inner).find((name) => name.startsWith('__ondrelle'))!;
    // The function is kept before call() puts its own callback into the same property, through
    // which the answer arrives. For the same reason the calls run one after another.
    const post = inner[door] as (message: string) => void;
    const call = (channel: string, id: number) =>
      new Promise((done) => {
        inner[door] = done;
        post(JSON.stringify({ kind: 'invoke', call: id, channel, values: [], parcels: [] }));
      });
    const nonsense = ['', 'null', '{"kind":"open","url":{}}', '{"kind":"send","channel":"window:close"}'];
    // None of these gets an answer checked; they must merely leave the host able to answer the
    // three calls that follow.
    for (const message of nonsense) post(message);
    const result = [
      typeof inner['ondrelle'],
      await call('backend:restart', 1),
      await call('backend:useLocal', 2),
      await call('backend:setupRuntime', 3),
    ];
    frame.remove();
    return result;
  });
  expect(answers).toEqual([
    'undefined',
    { kind: 'failure', call: 1, message: 'Untrusted top-level request' },
    { kind: 'failure', call: 2, message: 'Untrusted main-frame request' },
    { kind: 'failure', call: 3, message: 'Untrusted runtime setup request' },
  ]);
});
