import { homedir } from 'node:os';
import { dirname } from 'node:path';
import { bridgeTable } from '#bridge/table.ts';
import { broadcast } from '#main/life/live-windows.ts';
import type { Services } from '#main/life/services.ts';
import { builtInSpeech } from './built-in-speech.ts';
import { devProxyPort, startDevBackendProxy } from './dev-proxy.ts';
import { installAppProtocol } from './forward.ts';
import { backendHandlers, permissionHandlers, windowHandlers } from './handlers.ts';
import { remoteBackendFile } from './remote-backend.ts';
import { RemoteConnection } from './remote-connection.ts';
import { installSocketForward } from './socket-forward.ts';
import { BackendSupervisor } from './supervisor.ts';

/** The speech backend's places in the life of the application, and the way to it for other services. */
export function backendServices(): {
  supervisor: () => BackendSupervisor;
  services: Pick<Services, 'supervisor' | 'developmentProxy' | 'backend'>;
} {
  let supervisor: BackendSupervisor;
  /** Set by `npm run dev`: where the page comes from while it is being worked on. */
  const developmentServer = process.env['ONDRELLE_DEV_SERVER'];
  const services: Pick<Services, 'supervisor' | 'developmentProxy' | 'backend'> = {
    supervisor({ shell, build, bridge }) {
      const userData = shell.app.path('userData');
      const speech = builtInSpeech(build, userData, process.env);
      supervisor = new BackendSupervisor({
        env: process.env,
        platform: process.platform,
        home: homedir(),
        buildCommit: build.facts.commit,
        version: build.facts.version,
        userData,
        places: speech?.places,
        defaultCommand: speech?.command,
        appFolder: dirname(build.folders.page),
      });
      supervisor.subscribe((status) => {
        const message = status.message === undefined ? '' : ` — ${status.message}`;
        console.log(`[supervisor] stage=${status.stage} managed=${status.managed} port=${status.port}${message}`);
        broadcast(shell, bridgeTable.backend.onStatus, status);
      });
      const remote = new RemoteConnection(supervisor, remoteBackendFile(userData));
      const pageServer = build.facts.packaged ? undefined : developmentServer;
      installAppProtocol(shell.scheme, build.folders.page, supervisor, pageServer);
      installSocketForward(shell.scheme, supervisor);
      bridge.register({
        backend: backendHandlers(supervisor, remote, shell.scheme),
        permissions: permissionHandlers(shell.desktop),
        window: windowHandlers,
      });
      return () => supervisor.shutdown();
    },
    async developmentProxy({ build }) {
      if (build.facts.packaged || !developmentServer) return;
      const port = devProxyPort(process.env['ONDRELLE_DEV_PROXY_PORT']);
      const { close } = await startDevBackendProxy(supervisor, port, [new URL(developmentServer).origin]);
      return close;
    },
    backend({ observe }) {
      observe(supervisor.start(), 'Backend startup');
    },
  };
  return { supervisor: () => supervisor, services };
}
