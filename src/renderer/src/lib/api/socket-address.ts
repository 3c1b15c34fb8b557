import type { BackendSocketPath, BackendStatus } from '#shared/wire/backend.ts';
import { PAGE_LANGUAGE_QUERY } from '#shared/wire/page-language.ts';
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
  const url =
    hostDecides && bridge
      ? new URL(await bridge.backend.websocketUrl(path))
      : hostDecides && status.baseUrl
        ? new URL(path, status.baseUrl)
        : new URL(apiPath(path), location.href);
  url.protocol = url.protocol.replace(/^http/, 'ws');
  url.searchParams.set(PAGE_LANGUAGE_QUERY, i18n.language);
  return url.href;
}
