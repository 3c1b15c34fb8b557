import type { IncomingMessage } from 'node:http';
import { sameText } from '#node/same-text.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as healthRoutes from '#shared/wire/routes/health.ts';
import * as sessionRoutes from '#shared/wire/routes/sessions.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';

type Request = Pick<IncomingMessage, 'headers'>;

const isOwnHost = (name: string) => name === 'localhost' || /^(127\.[\d.]+|\[::1\])$/.test(name);

export const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).hostname : '');

/** Where a browser says that a request comes from; programs say nothing. */
const OWN_SITES = new Set([undefined, 'none', 'same-origin']);

/**
 * Programs of this computer may use the service, but of web pages only the application's. A name of another site may
 * resolve to this machine as well, and pictures or forms of a page carry no origin.
 */
export function isFromOutside({ headers }: Request, pageOrigins: readonly string[]) {
  const { origin, host } = headers;
  if (!isOwnHost(hostOf(`http://${host ?? ''}`))) return true;
  return origin === undefined ? !OWN_SITES.has(headers['sec-fetch-site']?.toString()) : !pageOrigins.includes(origin);
}

/** The application's page, and in development the server that its page then comes from. */
export const pageOriginsOf = (developmentPort: string | undefined) => [
  APP_ORIGIN,
  ...(developmentPort ? ['localhost', '127.0.0.1'].map((host) => `http://${host}:${developmentPort}`) : []),
];

export const bearerOf = ({ headers }: Request) => /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '';

const OPEN = [addressOf(healthRoutes.read), addressOf(sessionRoutes.open)];
const isOpen = (path: string) => OPEN.includes(path) || path.startsWith('/control');

/** Where programs call that can't sign in. */
const isForPrograms = (path: string) => /^\/(v1|mcp)(\/|$)/.test(path);

/**
 * A locked service serves other machines as well; then the session decides and not where a call comes from. Programs that
 * can't sign in send the key itself.
 */
export function checkAccess({ conditions, sessions, settings }: Service, request: IncomingMessage, path: string) {
  const { masterKey } = conditions;
  if (masterKey === undefined) {
    if (isFromOutside(request, settings.pageOrigins))
      throw new Refusal(403, say('Only Ondrelle and programs on this computer can use this speech backend'));
    return;
  }
  const bearer = bearerOf(request);
  if (!isOpen(path) && !sessions.holds(bearer) && !sameText(bearer, masterKey))
    throw new Refusal(401, bearer && isForPrograms(path) ? say('The key is not right') : say('Sign in first'));
}

/** The same for sockets, with which a browser can send no key: there a ticket stands for it. */
export function mayTalk(
  { conditions, sessions, settings }: Service,
  request: IncomingMessage,
  path: string,
  query: URLSearchParams,
) {
  if (conditions.masterKey === undefined) return !isFromOutside(request, settings.pageOrigins);
  return sessions.redeem(query.get('ws_ticket') ?? '', path) || sessions.holds(bearerOf(request));
}
