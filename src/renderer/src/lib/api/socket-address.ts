import type { BackendSocketPath, BackendStatus } from '#shared/wire/backend.ts';
import { SOCKET_LANGUAGE } from '#shared/wire/socket.ts';
import { i18n } from '../../i18n/index.ts';
import { getBackendStatusSnapshot } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { servedByHost } from '../own-page.ts';
import { apiPath } from './urls.ts';

/** Where a socket of the backend opens. The host knows best: a remote backend may want a ticket, good for one socket. */
export async function backendWebSocketUrl(
  path: BackendSocketPath,
  status: BackendStatus = getBackendStatusSnapshot(),
): Promise<string> {
  const hostDecides = servedByHost() || status.remote;
  const bridge = getBridge();
  if (hostDecides && bridge) return bridge.backend.websocketUrl(path);
  const url = hostDecides && status.baseUrl ? new URL(path, status.baseUrl) : new URL(apiPath(path), location.href);
  url.protocol = url.protocol.replace(/^http/, 'ws');
  return url.href;
}

/** The same for a socket that may tell people why something fails. */
export async function speakingSocketUrl(path: BackendSocketPath): Promise<URL> {
  const url = new URL(await backendWebSocketUrl(path));
  url.searchParams.set(SOCKET_LANGUAGE, i18n.language);
  return url;
}
