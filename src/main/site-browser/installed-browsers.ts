/*
 * Finds which browsers of a fixed list this computer has, and opens an address in one of them.
 * Each entry is turned into candidate paths for the platform, and the first that passes
 * `System.runs` counts as the program. Opening searches again by id, so the caller never supplies
 * a path, and a browser removed in the meantime leads to an error.
 */
import { isAbsolute, posix, win32 } from 'node:path';
import { leaveRunning } from '#node/programs/leave-running.ts';
import { mayRun } from '#node/programs/may-run.ts';
import type { InstalledBrowser } from '#shared/wire/desktop.ts';

interface KnownBrowser extends InstalledBrowser {
  /**
   * An entry without `windows` or `linux` has no candidates on that platform and is never found
   * there, as with Safari.
   */
  windows?: string;
  mac: string;
  linux?: string[];
}

const KNOWN: KnownBrowser[] = [
  {
    id: 'chrome',
    name: 'Google Chrome',
    windows: 'Google/Chrome/Application/chrome.exe',
    mac: 'Google Chrome.app',
    linux: ['google-chrome', 'google-chrome-stable'],
  },
  {
    id: 'edge',
    name: 'Microsoft Edge',
    windows: 'Microsoft/Edge/Application/msedge.exe',
    mac: 'Microsoft Edge.app',
    linux: ['microsoft-edge'],
  },
  { id: 'firefox', name: 'Firefox', windows: 'Mozilla Firefox/firefox.exe', mac: 'Firefox.app', linux: ['firefox'] },
  {
    id: 'brave',
    name: 'Brave',
    windows: 'BraveSoftware/Brave-Browser/Application/brave.exe',
    mac: 'Brave Browser.app',
    linux: ['brave-browser'],
  },
  {
    id: 'vivaldi',
    name: 'Vivaldi',
    windows: 'Vivaldi/Application/vivaldi.exe',
    mac: 'Vivaldi.app',
    linux: ['vivaldi'],
  },
  { id: 'opera', name: 'Opera', windows: 'Programs/Opera/opera.exe', mac: 'Opera.app', linux: ['opera'] },
  {
    id: 'chromium',
    name: 'Chromium',
    windows: 'Chromium/Application/chrome.exe',
    mac: 'Chromium.app',
    linux: ['chromium', 'chromium-browser'],
  },
  { id: 'zen', name: 'Zen', windows: 'Zen Browser/zen.exe', mac: 'Zen.app', linux: ['zen-browser'] },
  { id: 'safari', name: 'Safari', mac: 'Safari.app' },
  { id: 'arc', name: 'Arc', mac: 'Arc.app' },
];
const LINUX_FOLDERS = '/usr/bin:/usr/local/bin:/snap/bin';

export interface System {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  home: string;
  /** Whether there is such a program, which this user may run. */
  runs: (path: string) => boolean;
}

/**
 * Candidates come in order of preference, since the caller takes the first that runs. On a Mac,
 * the shared applications folder precedes the one in the user's home.
 */
function placesOf({ windows, mac, linux }: KnownBrowser, { platform, env, home }: System): string[] {
  if (platform === 'darwin')
    return ['/Applications', posix.join(home, 'Applications')].map((at) => posix.join(at, mac));
  if (platform === 'win32') {
    // A variable that isn't set yields no absolute root and is dropped, so nothing is looked up
    // relative to the working directory. With `LOCALAPPDATA` as `C:\Users\me\AppData\Local`, Opera
    // is sought at `C:\Users\me\AppData\Local\Programs\Opera\opera.exe`.
    const roots = ['LOCALAPPDATA', 'ProgramFiles', 'ProgramFiles(x86)'].map((name) => env[name] ?? '');
    return windows ? roots.filter((root) => win32.isAbsolute(root)).map((root) => win32.join(root, windows)) : [];
  }
  const folders = (env['PATH'] ?? LINUX_FOLDERS).split(':').filter((folder) => posix.isAbsolute(folder));
  // Each command is tried in all folders before the next one: `google-chrome` anywhere in the path
  // wins over `google-chrome-stable` in its first folder.
  return (linux ?? []).flatMap((command) => folders.map((folder) => posix.join(folder, command)));
}

/** Browsers of this computer, each with its program. */
export const installedBrowsers = (system: System): (InstalledBrowser & { path: string })[] =>
  KNOWN.flatMap((browser) => {
    const path = placesOf(browser, system).find(system.runs);
    return path === undefined ? [] : [{ id: browser.id, name: browser.name, path }];
  });

export const thisSystem = (home: string): System => ({
  platform: process.platform,
  env: process.env,
  home,
  runs: mayRun,
});

/** Resolves once the browser has started. It belongs to the person, and outlives the application. */
export async function openInBrowser(id: string, url: string, system: System): Promise<void> {
  const browser = installedBrowsers(system).find((one) => one.id === id);
  if (!browser || !isAbsolute(browser.path)) throw new Error('Browser is no longer installed');
  // On a Mac the path found is an application bundle, which is a folder and can't be started as a
  // program, so `open -a` launches it. The address stays one separate argument in both cases.
  const [program, args] =
    system.platform === 'darwin' ? ['/usr/bin/open', ['-a', browser.path, url]] : [browser.path, [url]];
  await leaveRunning(program, args);
}
