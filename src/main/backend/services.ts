/*
 * Builds the supervisor and the maintenance around it, and connects both to the application's
 * life. The supervisor service has to run first: it creates the object that the other two services
 * and the page's handlers work on. From then on each status goes to the console and to the
 * windows, and the backend itself starts only with the last service. The supervisor and
 * maintenance services each return a function that ends what they made.
 */
import { homedir } from 'node:os';
import { dirname } from 'node:path';
import { bridgeTable } from '#bridge/table.ts';
import { runtimeSetupSupported } from '#main/distribution.ts';
import { developmentPage } from '#main/life/build-facts.ts';
import type { Host } from '#main/life/host.ts';
import { broadcast } from '#main/life/live-windows.ts';
import type { Services } from '#main/life/services.ts';
import { runtimePython } from '#main/runtime/install/layout.ts';
import { builtInSpeech } from './built-in-speech.ts';
import { legacyShellRoots } from './earlier-build.ts';
import { backendHandlers, reportHandlers } from './handlers.ts';
import { Maintenance } from './maintenance.ts';
import { remoteBackendFile } from './remote-backend.ts';
import { RemoteConnection } from './remote-connection.ts';
import { backendRoot } from './spawn-plan.ts';
import { BackendSupervisor, type SupervisorOptions } from './supervisor.ts';
import { findUv } from './tool-paths.ts';

/** The speech backend's places in the life of the application, and the way to it for other services. */
export function backendServices(): {
  supervisor: () => BackendSupervisor;
  maintenance: () => Maintenance;
  services: Pick<Services, 'supervisor' | 'maintenance' | 'backend'>;
} {
  // Both stay unassigned until their service has run, which is why callers get functions and not
  // the objects: a getter called too early gives undefined.
  let supervisor: BackendSupervisor;
  let maintenance: Maintenance;
  const services: Pick<Services, 'supervisor' | 'maintenance' | 'backend'> = {
    supervisor(host) {
      const { build, shell } = host;
      const options = supervisorOptions(host);
      supervisor = new BackendSupervisor(options);
      console.log(`[supervisor] backend root: ${backendRoot(options.appFolder)} (packaged=${build.facts.packaged})`);
      // Subscribed before the backend service calls start, so that the stages of the start are
      // logged and broadcast too.
      supervisor.subscribe((status) => {
        const message = status.message === undefined ? '' : ` — ${status.message}`;
        console.log(`[supervisor] stage=${status.stage} managed=${status.managed} port=${status.port}${message}`);
        broadcast(shell, bridgeTable.backend.onStatus, status);
      });
      answerPage(host, supervisor, options);
      return () => supervisor.shutdown();
    },
    maintenance() {
      maintenance = new Maintenance(supervisor);
      return () => maintenance.close();
    },
    backend({ observe }) {
      // The promise is handed to observe and not awaited here, so this service returns while the
      // backend is still starting.
      observe(supervisor.start(), 'Backend startup');
    },
  };
  return { supervisor: () => supervisor, maintenance: () => maintenance, services };
}

function supervisorOptions({ shell, build }: Host): SupervisorOptions {
  const userData = shell.app.path('userData');
  const speech = builtInSpeech(build, userData, process.env);
  const place = { env: process.env, platform: process.platform, home: homedir() };
  // Earlier roots are looked up only for a packaged build whose distribution supports the runtime
  // setup. Otherwise the spread adds nothing and the option is absent.
  return {
    ...place,
    ...(runtimeSetupSupported(build.facts.distribution) &&
      build.facts.packaged && { earlierRoots: legacyShellRoots(place) }),
    buildCommit: build.facts.commit,
    version: build.facts.version,
    userData,
    places: speech?.places,
    defaultCommand: speech?.command,
    appFolder: dirname(build.folders.page),
    developmentPage: developmentPage(build),
  };
}

function answerPage({ shell, build, bridge }: Host, supervisor: BackendSupervisor, options: SupervisorOptions): void {
  const { userData, appFolder, platform } = options;
  // The same search from the same folder as in the logged root, so the reports name the project
  // that the log names.
  const project = backendRoot(appFolder);
  bridge.register({
    backend: {
      ...backendHandlers(supervisor, new RemoteConnection(supervisor, remoteBackendFile(userData))),
      ...reportHandlers(supervisor, build.facts, {
        project,
        interpreter: runtimePython(project, platform),
        // Looked up at each call, not once at registration.
        findUv: () => findUv(options),
        gpu: () => shell.app.gpu(),
      }),
    },
  });
}
