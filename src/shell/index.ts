import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { accountNames } from '#shared/utils/scrub-public.ts';
import { Chromium } from './chromium/index.ts';
import { toBrowser } from './chromium/addresses.ts';
import { createDialogs } from './desktop/dialogs.ts';
import { defaultUserDataDir, logsDir } from './desktop/folders.ts';
import { acquireInstance } from './desktop/instance-lock.ts';
import { keyringOf } from './desktop/keyring.ts';
import { systemLocale } from './desktop/locale.ts';
import { desktop } from './desktop/open.ts';
import { startAfterEnd } from './desktop/relaunch.ts';
import { currentSession, joinSession } from './desktop/session.ts';
import { BusTray } from './desktop/tray.ts';
import { readLateModules } from './late-modules.ts';
import { heldBack, Listeners } from './listeners.ts';
import type { Off, Preventable, Shell, ShellApp, ShellOptions } from './port.ts';

export type * from './port.ts';

/** A browser that is left behind would go on writing into a folder that somebody else may have made anew. */
const LAST_WRITE_MS = 10_000;

/**
 * The application's desktop, with windows drawn by an installed browser.
 *
 * Two switches exist for tests, in builds that are not released: `ONDRELLE_HEADLESS` with the size of a screen
 * ("1600x1000") needs no display, and `ONDRELLE_TEST_DRIVER=1` lets a test drive the browser through the port that
 * it writes into `browser/DevToolsActivePort` in the user-data folder.
 */
export function createShell(options: ShellOptions): Shell {
  const { name, version, packaged, testable } = options;
  const userData = options.userDataDir ?? defaultUserDataDir(name);
  const forTests = testable ? process.env : {};
  const chromium = new Chromium({
    name,
    profileDir: join(userData, 'browser'),
    filesDir: options.filesDir,
    bridgeScript: options.bridgeScript,
    browser: options.browser ?? process.env['ONDRELLE_BROWSER'],
    switches: options.browserSwitches ?? [],
    headless: forTests['ONDRELLE_HEADLESS'],
    testDriver: forTests['ONDRELLE_TEST_DRIVER'] === '1',
    constants: { version, platform: process.platform, dev: !packaged, accountNames: accountNames(null) },
  });
  return {
    app: createApp(chromium, name, version, packaged, userData),
    scheme: {
      handle: (handler) => void (chromium.handlers.request = handler),
      handleSocket: (handler) => void (chromium.handlers.socket = handler),
      toPage: toBrowser,
    },
    bridge: chromium.bridge,
    desktop,
    dialogs: createDialogs(name),
    answerFileFields: (answer) => void (chromium.answerFileField = answer),
    ...keyringOf(name, userData),
    createWindow: (window) => chromium.createWindow(window),
    windows: () => chromium.windows(),
    createTray: (image, tooltip) => new BusTray(image, tooltip),
    onWindowShown: (listener) => chromium.onWindowShown.add(listener),
    onWindowClosed: (listener) => chromium.onWindowClosed.add(listener),
    setPermissionPolicy: (allows) => chromium.setPermissionPolicy(allows),
  };
}

function createApp(chromium: Chromium, name: string, version: string, packaged: boolean, userData: string): ShellApp {
  const folders = { userData, logs: logsDir(name, userData), temp: tmpdir(), home: homedir() };
  const quitRequest = new Listeners<[Preventable & { bySignal: boolean }]>();
  const secondInstance = new Listeners<[string[]]>();
  const launches: string[][] = [];
  let letGo: Off | undefined;
  let ending = false;

  const quit = (last?: () => void, bySignal = false) => {
    if (ending || heldBack(quitRequest, { bySignal })) return;
    ending = true;
    // A launch that comes now would find nobody to serve it: it starts an instance of its own, which waits for our end.
    if (!last) letGo?.();
    void chromium.stop(last && LAST_WRITE_MS).finally(() => {
      last?.();
      process.exit(0);
    });
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => quit(undefined, true));

  return {
    packaged,
    version,
    path: (kind) => folders[kind],
    locale: systemLocale,
    async acquireInstance(argv) {
      const lock = acquireInstance(userData, { argv: [...argv], session: currentSession() }, (launch) => {
        // The first window belongs where somebody asks for it: this instance may have been started without a screen.
        if (!chromium.started) joinSession(launch.session);
        if (secondInstance.size > 0) secondInstance.emit(launch.argv);
        else launches.push(launch.argv);
      });
      chromium.prepare();
      letGo = await lock;
      chromium.soleInstance = letGo !== undefined;
      return chromium.soleInstance;
    },
    onSecondInstance(listener) {
      // In the background an update may take the files away before the first window comes.
      if (!chromium.started) readLateModules();
      for (const launch of launches.splice(0)) listener(launch);
      return secondInstance.add(listener);
    },
    launch: () => chromium.launch(),
    onWindowsAllClosed: (listener) =>
      chromium.onWindowsAllClosed.add(() => {
        if (!ending) listener();
      }),
    onQuitRequest: (listener) => quitRequest.add(listener),
    quit: (last) => quit(last),
    exit(code) {
      letGo?.();
      process.exit(code);
    },
    relaunch: ({ args = process.argv.slice(1), execPath = process.execPath } = {}) => startAfterEnd(execPath, args),
    gpu: () => chromium.gpu(),
  };
}
