import { join } from 'node:path';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { collectHostSnapshot, type SnapshotSources } from '#main/diagnostics/host-snapshot.ts';
import { setupDiagnostics } from '#main/diagnostics/setup-diagnostics.ts';
import { atMost } from '#node/at-most.ts';
import type { ShellKey } from '#shell/port.ts';
import { readLogTail } from './log-tail.ts';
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
      // Which work has ended with a backend that broke down, only its own log tells.
      const ownLog = readLogTail(join(dataDirectory(), 'kestrane.log'), 0, Infinity);
      const [setupLog, secrets, backendLog] = await Promise.all([
        supervisor.setupLog.read(),
        ownSecrets(),
        atMost(supervisor.timing.logRead, ownLog).catch(() => undefined),
      ]);
      // How far an installation came is no longer in the status once it has failed.
      const status = { ...supervisor.status, ...supervisor.runtime?.facts() };
      const told = { failures: failures(), setupLog, backendLog: backendLog?.tail ?? [], secrets };
      return setupDiagnostics(status, build, told);
    },
    // Only an installation has servers to reach.
    checkSetupConnection: () => ({ status: 'unavailable', checkedAt: Date.now() }),
  };
};
