import { hasRenderedRoot } from '#main/life/blank-window-guard.ts';
import type { Host } from '#main/life/host.ts';
import { isLiveWindow } from '#main/life/live-windows.ts';
import type { UpdateTrial } from './platform-updater.ts';

const LOOK_EVERY_MS = 500;
/** Without a window, what lives that long has started. */
const BACKGROUND_START_MS = 10_000;
/** Whoever closes a window that has shown nothing for so long was waiting for it. */
const PATIENCE_MS = 10_000;
const LONGEST_START_MS = 120_000;

export interface FirstStart {
  /** Before the end of the application. */
  close(): void;
}

/** Waits until this version shows its page. A new one that doesn't makes room for the version before it. */
export function watchFirstStart(host: Host, trial: UpdateTrial | undefined, hasComeUp: () => void): FirstStart {
  // Unlike the time of day it stands still while the computer sleeps.
  const started = performance.now();
  const lasted = () => performance.now() - started;
  let timer: NodeJS.Timeout | undefined;

  async function isUp(): Promise<boolean> {
    const window = host.mainWindow;
    if (!isLiveWindow(window)) return host.headlessOwner && lasted() > BACKGROUND_START_MS;
    return (await hasRenderedRoot(window)) === 'rendered' && isLiveWindow(window);
  }
  async function look() {
    const up = await isUp();
    if (!timer) return;
    if (up) {
      timer = undefined;
      hasComeUp();
    } else if (trial && lasted() > LONGEST_START_MS) {
      console.error('[updater] This version has not come up; the one before it takes its place again.');
      // Whatever has started this process sees that it failed.
      host.shell.app.exit(1);
    } else schedule();
  }
  const schedule = () => void (timer = setTimeout(() => void look(), LOOK_EVERY_MS).unref());
  schedule();

  return {
    close() {
      if (!timer) return;
      clearTimeout(timer);
      timer = undefined;
      if (lasted() > PATIENCE_MS) trial?.fail();
    },
  };
}
