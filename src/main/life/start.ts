import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { createShell, type Shell } from '#shell/index.ts';
import { readBuild, type Build } from './build-facts.ts';
import { browserSwitches, parseLaunchIntent, staysInBackground, switchValue } from './launch-intent.ts';
import { allowsRendererPermission } from './permissions.ts';
import type { Services } from './services.ts';
import { takeTrial } from './trial.ts';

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
  // Both before the browser, which is told what pages may do, and inherits the rest.
  shell.setPermissionPolicy(allowsRendererPermission);
  const trial = takeTrial(process.env);

  const singleInstance = process.env['ONDRELLE_ALLOW_MULTIPLE_INSTANCES'] !== '1';
  const isAlone = singleInstance ? shell.app.acquireInstance(args) : undefined;
  const intent = parseLaunchIntent(args);
  const opens = (await isAlone?.catch(() => false)) !== false && !intent.stop && !staysInBackground(intent);
  // The browser takes the longest to come up, so it is started before the rest is even read.
  const browser = opens ? shell.app.launch() : undefined;
  await browser?.catch(() => {});
  const { runHost } = await import('./run-host.ts');
  await runHost({ shell, build, args, trial, isAlone, browser }, loadServices);
}
