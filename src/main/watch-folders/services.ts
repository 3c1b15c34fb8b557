/*
 * Runs one WatchFolders behind the bridge. The backend is asked for once, at the start, and that
 * object serves until the stop.
 */
import type { BackendTarget } from '#main/backend/ask-backend.ts';
import { desktopBridgeCommand } from '#main/life/build-facts.ts';
import type { Services } from '#main/life/services.ts';
import { WatchFolders } from './watch-folders.ts';

export const watchFolderServices = (backend: () => BackendTarget): Pick<Services, 'watchFolders'> => ({
  watchFolders({ shell, bridge, build }) {
    const folders = new WatchFolders({
      dialogs: shell.dialogs,
      backend: backend(),
      command: desktopBridgeCommand(build),
    });
    const off = bridge.register({ watch: folders.handlers });
    return () => {
      // Unregistering comes first, so that no new choice begins after the stop.
      off();
      folders.stop();
    };
  },
});
