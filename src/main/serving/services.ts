/*
 * Wires a window's page to the rest of the application: one scheme serves its files or the
 * development page, `/api` and sockets go on to the backend, and the bridge answers for socket
 * addresses, permissions and window buttons. The supervisor is passed as a function, called when a
 * service starts or a socket address is asked for.
 */
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import { developmentPage } from '#main/life/build-facts.ts';
import type { Services } from '#main/life/services.ts';
import { devProxyPort, startDevBackendProxy } from './dev-proxy.ts';
import { installAppProtocol } from './forward.ts';
import { PageFiles } from './page-files.ts';
import { pageSocketUrl } from './socket-address.ts';
import { installSocketForward } from './socket-forward.ts';
import { permissionHandlers, windowHandlers } from './window-handlers.ts';

/** What a window needs to work: the page's files, its ways to the backend, and the buttons it draws itself. */
export const servingServices = (backend: () => BackendSupervisor): Pick<Services, 'page' | 'developmentProxy'> => ({
  page({ shell, build, bridge, observe }) {
    const files = new PageFiles(build.folders.page);
    installAppProtocol(shell.scheme, files, backend(), developmentPage(build));
    // Keeping opens the files of the page folder one by one, so it waits until a window is shown.
    // Showing another costs nothing: `keep` returns at once when it has begun.
    if (build.resources) shell.onWindowShown(() => observe(files.keep(), 'Keeping the files of the page'));
    installSocketForward(shell.scheme, backend());
    bridge.register({
      backend: { websocketUrl: (_, path) => pageSocketUrl(backend().link, shell.scheme, path) },
      permissions: permissionHandlers(shell.desktop),
      window: windowHandlers,
    });
  },
  async developmentProxy({ build }) {
    const page = developmentPage(build);
    if (!page) return;
    const port = devProxyPort(process.env['ONDRELLE_DEV_PROXY_PORT']);
    const { close } = await startDevBackendProxy(backend(), port, [new URL(page).origin]);
    return close;
  },
});
