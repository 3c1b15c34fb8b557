import { join } from 'node:path';
import { removeUnfinishedFiles } from '#node/files/unfinished-files.ts';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { createShell, type Shell } from '#shell/index.ts';
import { readBuild, type Build } from './build-facts.ts';
import { giveUp } from './give-up.ts';
import { createHost, type Host } from './host.ts';
import { handleLaunch } from './launch.ts';
import { browserSwitches, parseLaunchIntent, switchValue } from './launch-intent.ts';
import { allowsRendererPermission } from './permissions.ts';
import { beginOrderlyQuit, quitWithoutWindow } from './quit.ts';
import { orderServices, type Services } from './services.ts';

export function openShell(build: Build, args: readonly string[]): Shell {
  const userDataDir = switchValue(args, '--user-data-dir');
  return createShell({
    name: PRODUCT_NAME,
    version: build.facts.version,
    packaged: build.facts.packaged,
    testable: build.facts.testable,
    filesDir: build.folders.shell,
    bridgeScript: build.bridgeScript,
    browserSwitches: browserSwitches(args),
    ...(userDataDir ? { userDataDir } : {}),
  });
}

/** From the process's first line to the running application. */
export async function startApplication(entryUrl: string, loadServices: () => Promise<Services>): Promise<void> {
  // A closed terminal must not end the application.
  process.stdout.on('error', () => {});
  process.stderr.on('error', () => {});

  const args = process.argv.slice(2);
  const build = readBuild(entryUrl);
  const shell = openShell(build, args);
  const host = createHost(shell, build, orderServices(loadServices), args);

  const singleInstance = process.env['ONDRELLE_ALLOW_MULTIPLE_INSTANCES'] !== '1';
  const alone = !singleInstance || (await shell.app.acquireInstance(args).catch((error) => giveUp(host, error)));
  if (!alone || host.intent.stop) {
    host.trial?.postpone();
    shell.app.exit(0);
  }
  if (singleInstance) {
    const notes = join(shell.app.path('userData'), 'unfinished-files');
    host.observe(removeUnfinishedFiles(notes), 'Removing unfinished files');
  }

  host.started = startUpAfterReady(host);
  shell.app.onSecondInstance((launch) => void host.started.then(() => handleLaunch(host, parseLaunchIntent(launch))));
  shell.app.onWindowsAllClosed(() => {
    if (process.platform !== 'darwin' && !host.headlessOwner) quitWithoutWindow(host);
  });
  shell.app.onQuitRequest((event) => {
    if (host.quitting) return;
    event.preventDefault();
    host.observe(beginOrderlyQuit(host, { flush: true, bySignal: event.bySignal }), 'Orderly quit');
  });
  await host.started;
}

async function startUpAfterReady(host: Host): Promise<void> {
  const { shell, intent } = host;
  try {
    shell.setPermissionPolicy(allowsRendererPermission);
    host.bridge.register({ app: { isFullScreen: (caller) => caller.window.fullScreen() } });
    // Services need no desktop to start, and a window waits for it by itself.
    const desktop = host.headlessOwner ? undefined : await shell.app.launch();
    await Promise.all([desktop?.ready, host.services.start(host)]);
    if (intent.checkUpdates && !host.quitPreparation) handleLaunch(host, intent);
  } catch (error) {
    await giveUp(host, error);
  }
}
