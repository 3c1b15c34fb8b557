import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { collectHostSnapshot, type SnapshotSources } from '#main/diagnostics/host-snapshot.ts';
import { setupDiagnostics } from '#main/diagnostics/setup-diagnostics.ts';
import type { ShellDesktop, ShellScheme } from '#shell/port.ts';
import type { PermissionsState } from '#shared/wire/files.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import type { RemoteConnection } from './remote-connection.ts';
import { isSocketPath, socketPathWithTicket } from './socket-address.ts';
import type { BackendSupervisor } from './supervisor.ts';

/** What the page may ask about the backend. Who asks was checked before. */
export const backendHandlers = (
  supervisor: BackendSupervisor,
  remote: RemoteConnection,
  scheme: Pick<ShellScheme, 'toPage'>,
): BridgeHandlers['backend'] => ({
  getStatus: () => supervisor.status,
  acknowledgeCrash: () => supervisor.acknowledgeLastCrash(),
  getConnection: () => supervisor.connection,
  restart: () => supervisor.restart(),
  restartOnCpu: () => supervisor.restartOnCpu(),
  testRemote: (_, input) => remote.testRemote(...remoteInput(input)),
  useRemote: (_, input) => remote.useRemote(...remoteInput(input)),
  useLocal: () => remote.useLocal(),
  async websocketUrl(_, path) {
    if (!isSocketPath(path)) throw new Error('Unsupported backend WebSocket path');
    // An address of the page's own origin: the host pipes the socket on to wherever the backend is.
    const address = scheme.toPage(APP_ORIGIN + (await socketPathWithTicket(supervisor.link, path)));
    return address.replace(/^http/, 'ws');
  },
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

/** The settings of the operating system that decide over the page's permissions. */
export const permissionHandlers = (
  desktop: Pick<ShellDesktop, 'microphone' | 'openUrl'>,
  platform = process.platform,
): BridgeHandlers['permissions'] => ({
  getState: () => ({ platform, microphone: microphoneState(desktop, platform) }),
  async openSettings(_, kind) {
    if (kind !== 'microphone' && kind !== 'accessibility') throw new Error('Invalid permission settings request');
    const pane = kind === 'microphone' ? 'Microphone' : 'Accessibility';
    let address: string | undefined;
    if (platform === 'darwin') address = `x-apple.systempreferences:com.apple.preference.security?Privacy_${pane}`;
    else if (platform === 'win32' && kind === 'microphone') address = 'ms-settings:privacy-microphone';
    if (address) await desktop.openUrl(address);
    return address !== undefined;
  },
});

function microphoneState(
  desktop: Pick<ShellDesktop, 'microphone'>,
  platform: NodeJS.Platform,
): PermissionsState['microphone'] {
  if (platform === 'linux') return 'unknown';
  const state = desktop.microphone();
  return state === 'not-determined' ? 'prompt' : state;
}

/** The buttons of a title bar that the page draws itself; each acts on the window it was pressed in. */
export const windowHandlers: BridgeHandlers['window'] = {
  minimize: ({ window }) => window.minimize(),
  toggleMaximize: ({ window }) => (window.maximized() ? window.unmaximize() : window.maximize()),
  close: ({ window }) => window.close(),
  isMaximized: ({ window }) => window.maximized(),
};
