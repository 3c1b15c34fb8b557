import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { collectHostSnapshot, type SnapshotSources } from '#main/diagnostics/host-snapshot.ts';
import { setupDiagnostics } from '#main/diagnostics/setup-diagnostics.ts';
import type { RemoteConnection } from './remote-connection.ts';
import type { BackendSupervisor } from './supervisor.ts';

/** What the page may ask about the backend. Who asks was checked before. */
export const backendHandlers = (
  supervisor: BackendSupervisor,
  remote: RemoteConnection,
): BridgeHandlers['backend'] => ({
  getStatus: () => supervisor.status,
  acknowledgeCrash: () => supervisor.acknowledgeLastCrash(),
  getConnection: () => supervisor.connection,
  restart: () => supervisor.restart(),
  restartOnCpu: () => supervisor.restartOnCpu(),
  testRemote: (_, input) => remote.testRemote(...remoteInput(input)),
  useRemote: (_, input) => remote.useRemote(...remoteInput(input)),
  useLocal: () => remote.useLocal(),
});

/** Facts for a report, for which the backend need not run. */
export const reportHandlers = (
  supervisor: BackendSupervisor,
  build: { version: string; commit: string },
  sources: SnapshotSources,
): BridgeHandlers['backend'] => ({
  getHostSnapshot: () => collectHostSnapshot(sources),
  getSetupDiagnostics: async () => setupDiagnostics(supervisor.status, build, await supervisor.setupLog.read()),
  // Only an install has servers to reach, and this build installs nothing.
  checkSetupConnection: () => ({ status: 'unavailable', checkedAt: Date.now() }),
});

function remoteInput(input: unknown): [url: string, apiKey: string] {
  const { url, apiKey } = (Array.isArray(input) ? {} : (input ?? {})) as Record<string, unknown>;
  const isText = (value: unknown, longest: number) => typeof value === 'string' && value.length <= longest;
  if (!isText(url, 2048) || !isText(apiKey, 8192)) throw new Error('Invalid remote backend request');
  return [url as string, apiKey as string];
}
