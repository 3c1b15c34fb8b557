/*
 * Puts the development proxy in front of a small backend that sends back the address and headers
 * it received, so each test can see what was passed on. A request is first judged by its origin,
 * fetch site and host, then stripped of the page's credentials, given the host's own header and
 * forwarded below the base path. Both servers start once on ports chosen by the system and are
 * shared by all requests. The port setting is tested separately.
 */
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { devProxyPort, startDevBackendProxy } from '#main/serving/dev-proxy.ts';

const PAGE = 'http://127.0.0.1:3902';
const backend = http.createServer((request, response) => {
  // Dropping the connection without a reply plays a backend that breaks down.
  if (request.url === '/cut') return void request.socket.destroy();
  request.resume();
  response.setHeader('x-seen', request.url ?? '');
  response.end(JSON.stringify(request.headers));
});
let proxy: Awaited<ReturnType<typeof startDevBackendProxy>>;

beforeAll(async () => {
  await new Promise<void>((done) => backend.listen(0, '127.0.0.1', done));
  const baseUrl = `http://127.0.0.1:${(backend.address() as AddressInfo).port}/base`;
  proxy = await startDevBackendProxy(
    { baseUrl, requestHeaders: { 'X-Ondrelle-Desktop-Origin': 'app://ondrelle' } },
    0,
    [PAGE],
  );
});
afterAll(async () => {
  // A second close returns the very same promise, so closing twice is harmless. The proxy is
  // closed before the backend that it forwards to.
  expect(proxy.close()).toBe(proxy.close());
  await proxy.close();
  backend.close();
});

/** Plain requests: `fetch` would not let a test choose these headers. */
function ask(path: string, headers: Record<string, string>) {
  // Without a shared agent, each request has a connection of its own.
  return new Promise<{ status: number; seen: unknown; body: string }>((resolve, reject) => {
    http
      .get({ port: Number(new URL(proxy.url).port), host: '127.0.0.1', path, headers, agent: false }, (answer) => {
        let body = '';
        answer.setEncoding('utf8').on('data', (text: string) => (body += text));
        answer.on('end', () => resolve({ status: answer.statusCode!, seen: answer.headers['x-seen'], body }));
      })
      .on('error', reject);
  });
}

// A request with neither an origin nor a fetch site is let in, since tools send neither. An
// allowed origin is not enough when the host name is foreign, and the fetch site is compared
// without regard to case.
test.each<[string, Record<string, string>, boolean]>([
  ['the development page', { origin: PAGE }, true],
  ['a request of the same origin', { 'sec-fetch-site': 'same-origin' }, true],
  ['a tool of the developer', {}, true],
  ['another page', { origin: 'https://elsewhere.test' }, false],
  ['the packaged page', { origin: 'app://ondrelle' }, false],
  ['another port of this machine', { 'sec-fetch-site': 'Same-Site' }, false],
  ['a name that was pointed at this machine', { origin: PAGE, host: 'elsewhere.test:3903' }, false],
])('%s: let in %o → %s', async (_, headers, allowed) => {
  const { status, body } = await ask('/health', headers);
  expect(status).toBe(allowed ? 200 : 403);
  if (!allowed) expect(body).toBe('{"detail":"Request refused: it did not come from the Ondrelle window"}');
});

test('the page’s credentials stay behind, the host’s go along', async () => {
  // Read as a URL, a leading double slash would make "history" a host name. It has to stay a path
  // and arrive as /base/history with its query.
  const { body, seen } = await ask('//history?a=1', { authorization: 'Bearer x', cookie: 'a=b', 'x-custom': 'kept' });
  expect(seen).toBe('/base/history?a=1');
  expect(JSON.parse(body)).toMatchObject({ 'x-custom': 'kept', 'x-ondrelle-desktop-origin': 'app://ondrelle' });
  expect(body).not.toMatch(/authorization|cookie/);
});

// Both answers have status 502, so only the detail tells a refused target from a backend that gave
// no reply.
test('a foreign target and a broken backend are told apart', async () => {
  expect(await ask('http://elsewhere.test/health', {})).toMatchObject({
    status: 502,
    body: '{"detail":"Invalid backend target"}',
  });
  expect(await ask('/../cut', {})).toMatchObject({ status: 502, body: '{"detail":"Backend unavailable"}' });
});

// Port 0 is valid and lets the system choose. 65536 is one above the highest port, and like
// fractions and words it falls back to 3903.
test.each([
  [undefined, 3903],
  ['', 3903],
  ['0', 0],
  ['4000', 4000],
  ['65536', 3903],
  ['12.5', 3903],
  ['x', 3903],
])('port setting %o gives %i', (setting, port) => expect(devProxyPort(setting)).toBe(port));
