/*
 * Answers status requests with one idle status that is built at the start, and points the page's
 * protocol and the socket forward at the same local address.
 */
import type { Service } from '#main/life/services.ts';
import { DEFAULT_BACKEND_PORT } from '#shared/config/app-config.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { installAppProtocol } from './forward.ts';
import { installSocketForward } from './socket-forward.ts';

/** The page with nothing behind it: its files are served, the speech backend is not started. */
export const serveWithoutBackend: Service = ({ shell, bridge, build }) => {
  // Unset, empty, 0 and text that is no number all end at the default port, since Number gives NaN
  // or 0.
  const port = Number(process.env['KESTRANE_PORT']) || DEFAULT_BACKEND_PORT;
  const status: BackendStatus = {
    stage: 'idle',
    baseUrl: `http://127.0.0.1:${port}`,
    port,
    managed: false,
    remote: false,
    elapsedMs: 0,
    logTail: [],
  };
  const target = { baseUrl: () => status.baseUrl, requestHeaders: () => ({}) };
  installAppProtocol(shell.scheme, build.folders.page, target);
  installSocketForward(shell.scheme, target);
  bridge.register({ backend: { getStatus: () => status } });
};
