import { Readable } from 'node:stream';
import type { ReadableStream } from 'node:stream/web';
import type { BackendTarget } from '#main/backend/ask-backend.ts';
import { openHttp } from '#node/http/open-http.ts';
import type { ShellScheme } from '#shell/port.ts';
import { UNREACHABLE_HEADER } from '#shared/utils/unreachable-header.ts';
import { addressOf } from '#shared/wire/request.ts';
import { convert } from '#shared/wire/routes/convert.ts';
import { takeFile } from '#shared/wire/routes/dub/intake.ts';
import { serveDevelopmentPage } from './development-page.ts';
import { plainAnswer, type PageFiles } from './page-files.ts';
import { streamBody } from './stream-body.ts';

const API_PREFIX = '/api';

/** Whole videos and recordings go up here; a redirect would lose the body that was already sent. */
const STREAMED_UPLOAD_PATHS = new Set([addressOf(takeFile), addressOf(convert)]);

/** Names that would mislead the backend's own origin checks, or that the connection to it sets for itself. */
const DROPPED_REQUEST_HEADERS = new Set([
  'origin',
  'x-ondrelle-desktop-origin',
  'host',
  'referer',
  'accept-charset',
  'accept-encoding',
  'connection',
  'content-length',
  'cookie',
  'cookie2',
  'date',
  'dnt',
  'expect',
  'keep-alive',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
  'via',
]);
const DROPPED_REQUEST_HEADER_PREFIXES = ['sec-', 'proxy-', 'access-control-request-'];
const CONNECTION_HEADERS = new Set(['connection', 'keep-alive', 'transfer-encoding', 'upgrade']);
const STATUS_WITHOUT_BODY = new Set([204, 205, 304]);

/** Serves the page's files and forwards everything under `/api` to the backend in use. */
export function installAppProtocol(
  scheme: ShellScheme,
  files: PageFiles,
  backend: BackendTarget,
  developmentServer?: string,
): void {
  scheme.handle(async (request) => {
    const url = new URL(request.url);
    if (url.hostname !== 'ondrelle') return plainAnswer(404, 'Not found');
    if (url.pathname === API_PREFIX || url.pathname.startsWith(`${API_PREFIX}/`)) {
      return await proxyToBackend(request, url, backend.baseUrl, backend.requestHeaders);
    }
    if (developmentServer) return await serveDevelopmentPage(developmentServer, request, url);
    return await files.answer(url.pathname);
  });
}

async function proxyToBackend(
  request: Request,
  url: URL,
  backendBase: string,
  injected: Record<string, string>,
): Promise<Response> {
  const path = url.pathname.slice(API_PREFIX.length) || '/';
  try {
    const answer = await openHttp(new URL(backendBase + path + url.search), {
      method: request.method,
      headers: forwardedHeaders(request.headers, injected),
      body: request.body ? Readable.fromWeb(request.body as ReadableStream) : undefined,
      signal: request.signal,
      redirects: request.method === 'POST' && STREAMED_UPLOAD_PATHS.has(path) ? 'refuse' : 'follow',
    });
    const status = answer.statusCode ?? 502;
    const headers = new Headers();
    for (let i = 0; i + 1 < answer.rawHeaders.length; i += 2) {
      const name = answer.rawHeaders[i]!;
      if (!CONNECTION_HEADERS.has(name.toLowerCase())) headers.append(name, answer.rawHeaders[i + 1]!);
    }
    // A backend's document, opened by itself, is a stranger to the page and to all that the page keeps.
    headers.append('content-security-policy', 'sandbox');
    const empty = request.method === 'HEAD' || STATUS_WITHOUT_BODY.has(status);
    if (empty) answer.resume();
    return new Response(empty ? null : streamBody(answer), { status, headers });
  } catch (error) {
    const reason = error instanceof Error && error.message !== '' ? error.message : String(error);
    return Response.json(
      { detail: `Backend unreachable: ${reason}` },
      { status: 503, headers: { 'content-type': 'application/json; charset=utf-8', [UNREACHABLE_HEADER]: '1' } },
    );
  }
}

function forwardedHeaders(incoming: Headers, injected: Record<string, string>): Headers {
  const headers = new Headers();
  for (const [name, value] of incoming) {
    if (DROPPED_REQUEST_HEADERS.has(name)) continue;
    if (DROPPED_REQUEST_HEADER_PREFIXES.some((prefix) => name.startsWith(prefix))) continue;
    headers.append(name, value);
  }
  headers.delete('authorization');
  for (const [name, value] of Object.entries(injected)) headers.set(name, value);
  // Nothing here unpacks answers, and a length that belongs to packed bytes would be wrong for the page.
  headers.set('accept-encoding', 'identity');
  return headers;
}
