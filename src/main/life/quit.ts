import { randomUUID } from 'node:crypto';
import { atMost } from '#node/at-most.ts';
import { bridgeTable, PERSISTENCE_FLUSHED } from '#bridge/table.ts';
import { ownAppImage } from './app-image.ts';
import { ownDebianPackage } from './debian-package.ts';
import type { Host } from './host.ts';
import { parseLaunchIntent, relaunchArguments } from './launch-intent.ts';
import { activateLiveWindow, isLiveWindow } from './live-windows.ts';

const FLUSH_MS = 2_500;
/** A busy machine writes down the last sentence in less. */
const LAST_WORDS_MS = 10_000;
const TEARDOWN_MS = 5_000;

/**
 * Asks the page to save what it still holds. Never fails, and never takes longer than the page is given. False: the
 * page can't save, or work would be cut off, and its window asks whether to quit all the same. It then asks again for
 * the same end, which may be a restart.
 */
export async function flushRendererPersistence(
  { shell, mainWindow }: Host,
  { restart = false, bySignal = false, backendStays = false } = {},
): Promise<boolean> {
  if (!isLiveWindow(mainWindow)) return true;
  const { page } = mainWindow;
  const token = randomUUID();
  let off = () => {};
  const flushed = new Promise<boolean>((resolve) => {
    off = shell.bridge.on(PERSISTENCE_FLUSHED, (caller, answer, saved) => {
      if (caller.page === page && answer === token) resolve(saved !== false);
    });
  });
  try {
    page.send(bridgeTable.app.onPersistenceFlush.channel, token, restart, bySignal, backendStays);
    if ((await atMost(FLUSH_MS, flushed)) !== false) return true;
    activateLiveWindow(mainWindow);
    return false;
  } catch {
    // The page has gone; there is nobody left to wait for.
    return true;
  } finally {
    off();
  }
}

interface Leave {
  /** The page first saves what it holds. */
  flush: boolean;
  /** The application's folder is about to go: nobody else may start on it before this process has ended. */
  givesUpFolder?: boolean;
  /** Starts the application again. */
  restart?: boolean;
  /** Nobody in front of the window has asked for it. */
  bySignal?: boolean;
}

/** The one way out. Everybody who asks for it gets the same quit. */
export async function beginOrderlyQuit(host: Host, leave: Leave): Promise<void> {
  const underWay = host.quitPreparation !== null;
  await prepareQuit(host, leave);
  // It was held back for an answer, which a signal doesn't wait for.
  if (underWay && leave.bySignal && !host.quitPreparation) await prepareQuit(host, leave);
}

function prepareQuit(
  host: Host,
  { flush, givesUpFolder = false, restart = false, bySignal = false }: Leave,
): Promise<void> {
  host.quitPreparation ??= (async () => {
    if (flush && !(await flushRendererPersistence(host, { restart, bySignal }))) {
      host.quitPreparation = null;
      // A launch that came meanwhile wanted this window.
      host.relaunchIntent = null;
      return;
    }
    if (restart) host.relaunchIntent ??= parseLaunchIntent([]);
    await atMost(LAST_WORDS_MS, host.endDictation());
    await atMost(TEARDOWN_MS, host.services.stop());
    host.quitting = true;
    if (givesUpFolder) return host.shell.app.quit(() => relaunchIfAsked(host));
    relaunchIfAsked(host);
    host.shell.app.quit();
  })();
  return host.quitPreparation;
}

/** The window has gone without anybody having asked for it, such as with a browser that somebody has ended. */
export function quitWithoutWindow(host: Host): void {
  // A start that fails says why, and ends by itself.
  void host.started.then(() => {
    if (host.quitPreparation) return;
    if (host.trial) host.shell.app.exit(1);
    else host.shell.app.quit();
  });
}

function relaunchIfAsked({ relaunchIntent, arguments: own, build, shell }: Host): void {
  if (!relaunchIntent) return;
  const args = relaunchArguments(relaunchIntent, own);
  const program = ownAppImage(build, process.env) ?? ownDebianPackage(build)?.program;
  if (program) shell.app.relaunch({ execPath: program, args });
  else shell.app.relaunch({ args: [...process.argv.slice(1, 2), ...args] });
}
