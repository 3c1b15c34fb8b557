/*
 * Maps the page's set-up requests onto the managed runtime, almost all of them one to one. Only
 * choosing a folder has a step of its own, the directory dialog.
 */
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import type { ShellDialogs } from '#shell/port.ts';
import type { ManagedRuntime } from './managed-runtime.ts';

/** What the page may ask of the installation. The bridge has checked who is asking. */
export const runtimeSetupHandlers = (runtime: ManagedRuntime, dialogs: ShellDialogs): BridgeHandlers['backend'] => ({
  setupRuntime: () => runtime.setupRuntime(),
  setupRuntimeOnCpu: () => runtime.setupRuntimeOnCpu(),
  cleanSetupRuntime: () => runtime.cleanSetupRuntime(),
  setRuntimeRegion: (_, region) => runtime.setRuntimeRegion(region),
  async chooseRuntimeLocation({ window }, title) {
    const folder = await dialogs.open(window, { pick: 'directory', ...(title && { title }) });
    // A cancelled dialog ends here: passing its null on would select the default location, as the
    // handler below does.
    return folder === null ? null : runtime.setRuntimeLocation(folder);
  },
  useDefaultRuntimeLocation: () => runtime.setRuntimeLocation(null),
  checkSetupConnection: () => runtime.checkSetupConnection(),
});
