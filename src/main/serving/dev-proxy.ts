/*
 * Forwards HTTP requests from a development page to the backend, with the host's request headers
 * added. Each request first passes the check of its Host, Origin and fetch headers, then its path
 * is resolved against the backend's base URL, and only then is a connection opened. The answer is
 * streamed back as it comes. The server listens on the loopback address alone, and closing it also
 * ends open connections.
 */
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline } from 'node:stream/promises';
import type { BackendTarget } from '#main/backend/ask-backend.ts';
import { proxyRequestHeaders } from '#main/backend/proxied-headers.ts';
import { openHttp } from '#node/http/open-http.ts';
import { DEFAULT_DEV_PROXY_PORT } from '#shared/config/app-config.ts';

const LOOPBACK_HOSTS = new Set(['localhost', '127.0.0.1', '[::1]', '::1']);
const FOREIGN_FETCH_SITES = new Set(['cross-site', 'same-site']);

/** 0 lets the system choose a free port. */
export function devProxyPort(setting: string | undefined): number {
  // Number('') is 0, which would mean a free port, so a blank setting is made NaN and gets the
  // default. '70000' and '80.5' get it too.
  const port = setting?.trim() ? Number(setting) : Number.NaN;
  return Number.isInteger(port) && port >= 0 && port <= 65535 ? port : DEFAULT_DEV_PROXY_PORT;
}

/**
 * The way to the backend for a page that the development server hands out. It lends the caller the host's own
 * credentials, so it answers that page alone.
 */
export async function startDevBackendProxy(
  backend: BackendTarget,
  port: number,
  allowedOrigins: readonly string[],
): Promise<{ url: string; close: () => Promise<void> }> {
  const server = http.createServer((request, response) => {
    // Works only while no headers have been sent; after that, the catch below can but destroy the
    // response.
    const fail = (status: number, detail: string) => {
      // Drains a body that nobody will read, so that it does not hold up the connection.
      request.resume();
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify({ detail }));
    };
    if (proxyRequestRefused(request.headers, allowedOrigins)) {
      return fail(403, 'Request refused: it did not come from the Ondrelle window');
    }
    const target = proxyTarget(backend.baseUrl, request.url ?? '/');
    if (!target) return fail(502, 'Invalid backend target');

    const abort = new AbortController();
    // When the page goes away, the request to the backend ends with it.
    response.on('close', () => abort.abort());
    const hasBody = request.headers['content-length'] !== undefined || 'transfer-encoding' in request.headers;
    openHttp(target, {
      method: request.method ?? 'GET',
      headers: proxyRequestHeaders(request.headers, backend.requestHeaders),
      body: hasBody ? request : undefined,
      signal: abort.signal,
      redirects: 'pass',
    })
      .then((answer) => {
        // Raw headers keep repeated ones, such as several set-cookie lines, as separate entries.
        response.writeHead(answer.statusCode ?? 502, answer.rawHeaders);
        return pipeline(answer, response);
      })
      .catch(() => (response.headersSent ? response.destroy() : fail(502, 'Backend unavailable')));
  });
  await new Promise<void>((resolve, reject) => {
    // A port that is already taken rejects the start instead of raising an unhandled error event.
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  // A second call gets the first promise, since closing a server that no longer runs reports an
  // error.
  let closed: Promise<void> | undefined;
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: () =>
      (closed ??= new Promise((resolve, reject) => {
        server.close((error) => (error ? reject(error) : resolve()));
        // close() waits for open connections, and a streamed answer could keep it waiting without
        // end.
        server.closeAllConnections();
      })),
  };
}

function proxyRequestRefused(headers: http.IncomingHttpHeaders, allowedOrigins: readonly string[]): boolean {
  // A name of another site may resolve to this machine as well.
  if (!LOOPBACK_HOSTS.has(hostName(headers.host))) return true;
  // An Origin header decides alone; the fetch site counts only where there is none.
  if (headers.origin !== undefined) return !allowedOrigins.includes(headers.origin);
  return FOREIGN_FETCH_SITES.has(String(headers['sec-fetch-site'] ?? '').toLowerCase());
}

function hostName(value: string | undefined): string {
  // Parsing drops the port and lowers the case. A missing host cannot be parsed and gives '',
  // which is not in the loopback set, so the request is refused.
  const address = `http://${value ?? ''}`;
  return URL.canParse(address) ? new URL(address).hostname : '';
}

function proxyTarget(baseUrl: string, path: string): URL | undefined {
  // Exactly one slash joins the two: base path /api and request /v1/x give /api/v1/x. Without the
  // slash at the end, the last part of the base would be replaced.
  const base = `${baseUrl.replace(/\/+$/, '')}/`;
  const relative = path.replace(/^\/+/, '');
  if (!URL.canParse(relative, base)) return undefined;
  const target = new URL(relative, base);
  // A request line may hold a whole URL, which would override the base; another origin gives
  // undefined and so a 502.
  return target.origin === new URL(base).origin ? target : undefined;
}
