import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { bridgeTable } from '#bridge/table.ts';
import { untilGone } from '#main/files/folder-gone.ts';
import { stableDirectoryIdentity } from '#main/files/folder-identity.ts';
import { exists } from '#main/files/paths.ts';
import type { Host } from './host.ts';
import { sendToLiveWindow } from './live-windows.ts';

const LOOK_MS = 1000;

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
  if (!(await untilGone(profile, identity, wait))) return;
  let isHeld = false;
  do {
    sendToLiveWindow(host.mainWindow, bridgeTable.app.onStorageLost);
    // What tells later starts of this one went with the folder. One that is still away isn't begun anew.
    if (!isHeld && (await exists(profile))) {
      isHeld = true;
      await app.acquireInstance(host.arguments);
    }
  } while (await wait());
}
