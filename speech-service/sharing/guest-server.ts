import { stat } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { isIP } from 'node:net';
import { join } from 'node:path';
import { pageFileHeaders } from '#shared/utils/page-file-headers.ts';
import { pageFileNames } from '#shared/utils/page-file-names.ts';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import { GUEST_HEADER } from '#shared/wire/sharing.ts';
import { hostOf } from '../http/access.ts';
import { readAddress } from '../http/address.ts';
import { file, json } from '../http/reply.ts';
import type { Route } from '../http/route.ts';
import { send } from '../http/send.ts';
import { skipStrangersBody } from '../http/body.ts';
import { answerCalls, withPatience } from '../http/server.ts';
import { attachSockets, type Talks } from '../http/sockets.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import { guestsMayCall, isForGuests } from './guest-rights.ts';
import type { Pass } from './pass.ts';

const API = '/api';

/** Whoever connects has to say soon what they want. */
const PATIENCE = { headersTimeout: 10_000, connectionsCheckingInterval: 5000 };

export interface Guests {
  pass: Pass;
  /** What this computer is called besides its plain addresses. */
  names: readonly string[];
}

/**
 * The studio for the browsers of other devices. The page's files are for everybody, what the page asks for only for those
 * with the PIN.
 */
export function createGuestServer(
  service: Service,
  routes: readonly Route[],
  talks: Talks,
  pageFolder: string,
  { pass, names }: Guests,
) {
  /** What guests are being answered. */
  const running = new Map<ServerResponse, Route>();
  const answer = answerCalls(service, routes, {
    isPublic: true,
    async admit(request, _, response) {
      if (!isFromOwnPage(request, names)) throw new Refusal(403, say('Another website may not use this studio'));
      if (await pass.admit(request)) response.setHeader('set-cookie', pass.cookie);
      if (guestsMayCall(service)) response.setHeader(GUEST_HEADER, 'calls');
    },
    allow(route, response) {
      if (!isForGuests(service, route))
        throw new Refusal(403, say('This can only be done on the computer that shares Ondrelle'));
      running.set(response, route);
      response.on('close', () => running.delete(response));
    },
  });
  const server = createServer(PATIENCE, (request, response) => {
    response.setHeader(BACKEND_MARKER, 'built-in');
    response.setHeader('x-content-type-options', 'nosniff');
    response.setHeader('referrer-policy', 'no-referrer');
    response.setHeader('cross-origin-resource-policy', 'same-origin');
    const { url = '/' } = request;
    const { path } = readAddress(url);
    if (path !== API && !path.startsWith(`${API}/`)) {
      response.setHeader('content-security-policy', "frame-ancestors 'none'");
      return void handOut(request, response, pageFolder, path).catch(() => response.destroy());
    }
    // What somebody has uploaded is a stranger to the page, also when it is opened by itself.
    response.setHeader('content-security-policy', 'sandbox');
    response.setHeader(GUEST_HEADER, '1');
    request.url = url.slice(API.length) || '/';
    answer(request, response);
  });
  const under = Object.fromEntries(Object.entries(talks).map(([path, talk]) => [API + path, talk]));
  const sockets = attachSockets(
    server,
    service,
    under,
    (request) => isFromOwnPage(request, names) && pass.holds(request.headers),
  );
  return {
    server: withPatience(server),
    /** Cuts off what guests began while they still had the right to it. */
    reviewRights() {
      for (const [response, route] of running) if (!isForGuests(service, route)) response.destroy();
    },
    /** Nobody stays in, whatever they are doing. */
    close() {
      for (const socket of sockets.clients) socket.terminate();
      server.close();
      server.closeAllConnections();
    },
  };
}

/** Any other name than the known ones may be a foreign site's that was made to lead here. */
function isFromOwnPage({ headers }: IncomingMessage, names: readonly string[]) {
  const { host = '', origin } = headers;
  const name = hostOf(`http://${host}`);
  if (!isIP(name.replace(/^\[|\]$/g, '')) && !names.includes(name)) return false;
  // Browsers name the origin with every socket and everything that changes something.
  return origin === undefined || /^https?:\/\/(.*)$/.exec(origin)?.[1] === host;
}

async function handOut(request: IncomingMessage, response: ServerResponse, folder: string, path: string) {
  skipStrangersBody(request);
  const reads = request.method === 'GET' || request.method === 'HEAD';
  const found = reads ? await findFile(folder, path) : undefined;
  await send(request, response, found ? file(found, '', pageFileHeaders(found)) : json({ detail: 'Not Found' }, 404));
}

async function findFile(folder: string, path: string) {
  for (const name of pageFileNames(path)) {
    const wanted = join(folder, name);
    const facts = await stat(wanted).catch(() => undefined);
    if (facts?.isFile()) return wanted;
  }
  return undefined;
}
