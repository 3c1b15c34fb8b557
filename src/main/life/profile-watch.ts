import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { bridgeTable } from '#bridge/table.ts';
import { untilGone } from '#main/files/folder-gone.ts';
import { hasIdentity, stableDirectoryIdentity } from '#main/files/folder-identity.ts';
import { exists } from '#main/files/paths.ts';
import type { Host } from './host.ts';
import { sendToLiveWindow } from './live-windows.ts';

const LOOK_MS = 2000;

/**
 * Tells the page when the folder of its storage was deleted, or replaced by a copy from a backup: the browser doesn't
 * notice, and goes on writing into files that nobody will find again.
 */
export async function watchProfile(host: Host): Promise<void> {
  const { app } = host.shell;
  const profile = join(app.path('userData'), 'browser');
  const wait = async () => {
    await sleep(LOOK_MS, undefined, { ref: false });
    return !host.quitting;
  };
  // The first window makes it.
  while (!(await exists(profile))) if (!(await wait())) return;
  const identity = await stableDirectoryIdentity(profile).catch(() => undefined);
  const isBack = async () => identity !== undefined && (await hasIdentity(profile, identity));
  while (await untilGone(profile, identity, wait)) {
    let isHeld = false;
    while (!(await isBack())) {
      sendToLiveWindow(host.mainWindow, bridgeTable.app.onStorageLost, true);
      // What tells later starts of this one went with the folder. One that is still away isn't begun anew.
      if (!isHeld && (await exists(profile))) {
        isHeld = true;
        await app.acquireInstance(host.arguments);
      }
      if (!(await wait())) return;
    }
    // A network folder was away for a while, and the browser has gone on in it.
    sendToLiveWindow(host.mainWindow, bridgeTable.app.onStorageLost, false);
  }
}
