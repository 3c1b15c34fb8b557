import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { collectHostSnapshot, type SnapshotSources } from '#main/diagnostics/host-snapshot.ts';
import { setupDiagnostics } from '#main/diagnostics/setup-diagnostics.ts';
import type { ShellKey } from '#shell/port.ts';
import { findOwnSecrets } from './own-secrets.ts';
import type { RemoteConnection } from './remote-connection.ts';
import type { BackendSupervisor } from './supervisor.ts';

/** What the page may ask about the backend. The bridge has checked who is asking. */
export const backendHandlers = (
  supervisor: BackendSupervisor,
  remote: RemoteConnection,
): BridgeHandlers['backend'] => ({
  getStatus: () => supervisor.status,
  acknowledgeCrash: () => supervisor.acknowledgeLastCrash(),
  getConnection: () => supervisor.connection,
  restart: () => supervisor.restart(),
  restartOnCpu: () => supervisor.restartOnCpu(),
  testRemote: (_, { url, apiKey }) => remote.testRemote(url, apiKey),
  useRemote: (_, { url, apiKey }) => remote.useRemote(url, apiKey),
  useLocal: () => remote.useLocal(),
});

/** Facts for a report, for which the backend need not run. */
export const reportHandlers = (
  supervisor: BackendSupervisor,
  build: { version: string; commit: string },
  /** The runtime may have moved since it was last asked for. */
  sources: () => SnapshotSources,
  backendKey: ShellKey,
  /** What has failed in the host itself. */
  failures: () => string,
): BridgeHandlers['backend'] => {
  const dataDirectory = () => supervisor.dataDirectory;
  const ownSecrets = () => findOwnSecrets({ backend: supervisor, dataDirectory, backendKey, env: process.env });
  return {
    getHostSnapshot: () => collectHostSnapshot(sources()),
    findSecrets: async (_, text) => (await ownSecrets()).filter((secret) => text.includes(secret)),
    async getSetupDiagnostics() {
      const [setupLog, secrets] = await Promise.all([supervisor.setupLog.read(), ownSecrets()]);
      // How far an installation came is no longer in the status once it has failed.
      const status = { ...supervisor.status, ...supervisor.runtime?.facts() };
      return setupDiagnostics(status, build, { failures: failures(), setupLog, secrets });
    },
    // Only an installation has servers to reach.
    checkSetupConnection: () => ({ status: 'unavailable', checkedAt: Date.now() }),
  };
};
