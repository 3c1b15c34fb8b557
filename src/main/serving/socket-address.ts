import { askBackend, bearer } from '#main/backend/ask-backend.ts';
import type { BackendLink, RemoteSession } from '#main/backend/backend-link.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import type { BackendSocketPath } from '#shared/wire/backend.ts';
import * as sessionRoutes from '#shared/wire/routes/sessions.ts';
import * as sockets from '#shared/wire/routes/sockets.ts';
import type { ShellScheme } from '#shell/port.ts';

const WS_TICKET = /^kss_ws_ticket_[\w-]{43}$/;
const TICKET_TIMEOUT_MS = 5000;
const MAX_TICKET_SECONDS = 60;
const MAX_TICKET_BYTES = 16_384;

export const isSocketPath = (path: unknown): path is BackendSocketPath =>
  Object.values(sockets).some((row) => row.path === path);

/**
 * Where the page opens a socket of the backend: at its own origin, from where it is piped on. A protected remote backend
 * wants a ticket, good for one socket: a browser cannot send credentials with a socket in any other way.
 */
export async function pageSocketUrl(
  link: BackendLink,
  scheme: Pick<ShellScheme, 'toPage'>,
  path: BackendSocketPath,
): Promise<string> {
  const session = link.remoteUrl === null ? null : link.activeSession();
  const query = session ? `?ws_ticket=${await fetchTicket(link.baseUrl, path, session)}` : '';
  return scheme.toPage(APP_ORIGIN + path + query).replace(/^http/, 'ws');
}

async function fetchTicket(baseUrl: string, path: string, session: RemoteSession): Promise<string> {
  const { status, fields } = await askBackend({ baseUrl, requestHeaders: bearer(session) }, sessionRoutes.openSocket, {
    json: { path },
    timeoutMs: TICKET_TIMEOUT_MS,
    maxBytes: MAX_TICKET_BYTES,
  });
  if (status !== 201) throw new Error(`Could not authorize WebSocket (HTTP ${status})`);
  const { ticket, expires_in: seconds } = fields;
  const valid = typeof ticket === 'string' && WS_TICKET.test(ticket);
  if (!valid || typeof seconds !== 'number' || !(seconds > 0 && seconds <= MAX_TICKET_SECONDS)) {
    throw new Error('Remote backend returned an invalid WebSocket ticket');
  }
  return ticket;
}
