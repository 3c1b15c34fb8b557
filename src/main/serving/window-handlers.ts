import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import type { PermissionsState } from '#shared/wire/files.ts';
import type { ShellDesktop } from '#shell/port.ts';

/** The settings of the operating system that decide over the page's permissions. */
export const permissionHandlers = (
  desktop: Pick<ShellDesktop, 'microphone' | 'openUrl'>,
  platform = process.platform,
): BridgeHandlers['permissions'] => ({
  getState: () => ({ platform, microphone: microphoneState(desktop, platform) }),
  async openSettings(_, kind) {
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
