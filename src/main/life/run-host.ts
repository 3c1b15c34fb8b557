/*
 * Takes a process from the instance check to running services, and connects later launches and
 * quit requests to them. A process that isn't alone, or was only asked to stop, exits early.
 * Otherwise `host.started` holds the start, and launches wait for it before they are served.
 */
import { join } from 'node:path';
import { removeUnfinishedFiles } from '#node/files/unfinished-files.ts';
import type { Shell } from '#shell/port.ts';
import type { Build } from './build-facts.ts';
import { giveUp } from './give-up.ts';
import { createHost, type Host } from './host.ts';
import { handleLaunch } from './launch.ts';
import { parseLaunchIntent } from './launch-intent.ts';
import { watchProfile } from './profile-watch.ts';
import { beginOrderlyQuit, quitWithoutWindow } from './quit.ts';
import { orderServices, type Services } from './services.ts';
import type { Trial } from './trial.ts';

export interface Begun {
  shell: Shell;
  build: Build;
  args: readonly string[];
  trial: Trial | undefined;
  /** Undefined where several instances may run. */
  isAlone: Promise<boolean> | undefined;
  /** Undefined without a window. */
  browser: ReturnType<Shell['app']['launch']> | undefined;
}

/** Everything but the browser, which is on its way by now. */
export async function runHost(
  { shell, build, args, trial, isAlone, browser }: Begun,
  loadServices: () => Promise<Services>,
): Promise<void> {
  const host = createHost(shell, build, orderServices(loadServices), args, trial);
  // Without an instance check there is no promise, and `??` makes that count as alone.
  const alone = (await isAlone?.catch((error) => giveUp(host, error))) ?? true;
  if (!alone || host.intent.stop) {
    host.trial?.postpone();
    shell.app.exit(0);
  }
  if (isAlone) {
    const notes = join(shell.app.path('userData'), 'unfinished-files');
    host.observe(removeUnfinishedFiles(notes), 'Removing unfinished files');
    host.observe(watchProfile(host), 'Watching the browser’s folder');
  }

  // Before launches are heard of: those that have waited come at once, and wait for this.
  host.started = startServices(host, browser);
  shell.app.onSecondInstance((launch) => void host.started.then(() => handleLaunch(host, parseLaunchIntent(launch))));
  shell.app.onWindowsAllClosed(() => {
    if (process.platform !== 'darwin' && !host.headlessOwner) quitWithoutWindow(host);
  });
  // The first request is held back while the orderly quit runs. That sets `host.quitting` and
  // calls `quit` again, which then passes here.
  shell.app.onQuitRequest((event) => {
    if (host.quitting) return;
    event.preventDefault();
    host.observe(beginOrderlyQuit(host, { flush: true, bySignal: event.bySignal }), 'Orderly quit');
  });
  await host.started;
}

async function startServices(host: Host, browser: Begun['browser']): Promise<void> {
  const { intent } = host;
  try {
    host.bridge.register({
      app: {
        isFullScreen: (caller) => caller.window.fullScreen(),
        restart: () => host.observe(beginOrderlyQuit(host, { flush: false, restart: true }), 'Restart'),
      },
    });
    // Services need no desktop to start, and a window waits for it by itself.
    const desktop = await browser;
    // A browser that failed to launch rejects at the await above, since the earlier catch only
    // kept the caller going, and so ends in `giveUp`. Its readiness and the services are awaited
    // side by side.
    await Promise.all([desktop?.ready, host.services.start(host)]);
    // During a quit, `handleLaunch` would store this intent as a relaunch, and the application
    // would start again after ending.
    if (intent.checkUpdates && !host.quitPreparation) handleLaunch(host, intent);
  } catch (error) {
    await giveUp(host, error);
  }
}
