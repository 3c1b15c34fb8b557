import { spawn, type ChildProcess } from 'node:child_process';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import { atMost } from '#node/at-most.ts';
import { systemLocale } from '../desktop/locale.ts';
import { BrowserFailure } from './browser-failure.ts';
import { Pipe } from './pipe.ts';

/** One that has hung up is about to end. */
const ENDING_MS = 5000;
const REMEMBERED = 4000;
/** In whole lines. */
const endOf = (said: string) => (said.length > REMEMBERED ? said.slice(-REMEMBERED).replace(/^.*\n/, '') : said);

export interface BrowserOptions {
  program: string;
  profileDir: string;
  /** Window class, by which the desktop groups windows and finds their icon. */
  windowClass: string;
  port: number;
  pin: string;
  /** The page of a window that the browser opens by itself, sooner than it could be told to. */
  firstPage: string | undefined;
  /** From the application's own command line; they win over the ones set here. */
  switches: readonly string[];
  /** For tests: no display is needed; the value is the size of the screen. */
  headless?: string;
  /** For tests: a second way in, whose port the browser writes into the profile. */
  testDriver: boolean;
}

const COMMON = [
  '--remote-debugging-pipe',
  // The browser refuses to run as root with its sandbox on.
  ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
];

function switches(options: BrowserOptions): string[] {
  const host = new URL(BROWSER_ORIGIN).host;
  return [
    ...(options.firstPage ? [`--app=${options.firstPage}`] : ['--no-startup-window']),
    '--enable-unsafe-extension-debugging',
    // Hides the bar that warns of unusual switches.
    '--test-type',
    // Or the browser asks for a keyring's password before it opens anything.
    '--password-store=basic',
    // It asks the system only for languages that are installed with it.
    `--accept-lang=${systemLocale()}`,
    `--class=${options.windowClass}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--disable-quic',
    // There is one page: no process is kept ready for a next one. Scripts that are fetched in the background are stored
    // compiled, but never used that way. Until a page has words to show, its own background stands there, not a white sheet.
    '--disable-features=Translate,SpareRendererForSitePerProcess,BackgroundResourceFetch,PaintHolding',
    // Takes keep playing, sockets and timers keep their pace while the window is covered.
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    '--disable-background-timer-throttling',
    '--autoplay-policy=no-user-gesture-required',
    `--host-resolver-rules=MAP ${host} 127.0.0.1:${options.port}`,
    `--ignore-certificate-errors-spki-list=${options.pin}`,
    // A Wayland window that was minimized cannot show itself again; through the X server that Wayland keeps, it can.
    ...(process.env['DISPLAY'] && !options.headless ? ['--ozone-platform=x11'] : []),
    ...options.switches,
    ...(options.headless ? ['--headless', `--screen-info={${options.headless}}`] : []),
    ...(options.testDriver ? ['--remote-debugging-port=0'] : []),
  ];
}

export interface RunningBrowser {
  pipe: Pipe;
  process: ChildProcess;
  /** It has broken down where this has a failure; else it has ended in good order, as after its last window. */
  exited: Promise<{ failure?: BrowserFailure }>;
  /** Ends once it answers; fails when it could not be started. What it is asked sooner is answered then. */
  up: Promise<void>;
}

export const startBrowser = (options: BrowserOptions): RunningBrowser =>
  runBrowser(options.program, options.profileDir, switches(options));

export function runBrowser(program: string, profileDir: string, args: readonly string[]): RunningBrowser {
  // In a session of its own, Ctrl+C at a terminal reaches the host alone, which then saves what the page holds. When
  // the host dies, the browser sees the pipe close and ends by itself.
  // Some systems have a place of their own for caches, where what the pages have loaded would outlive the profile.
  const folders = [`--user-data-dir=${profileDir}`, `--disk-cache-dir=${profileDir}`];
  const child = spawn(program, [...COMMON, ...folders, ...args], {
    detached: process.platform !== 'win32',
    // What is left of a crashed page may hold anything that was on it: not for the folder of the person's own browser.
    env: { ...process.env, BREAKPAD_DUMP_LOCATION: join(profileDir, 'Crash Reports') },
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
  });
  let said = '';
  child.stderr?.setEncoding('utf8').on('data', (text: string) => (said = endOf(said + text)));
  const exited: RunningBrowser['exited'] = new Promise((resolve) => {
    child.once('error', ({ message }) => resolve({ failure: new BrowserFailure(program, message) }));
    child.once('exit', (code) => resolve(code === 0 ? {} : { failure: new BrowserFailure(program, said) }));
  });
  const pipe = new Pipe(child.stdio[3] as Writable, child.stdio[4] as Readable);
  pipe.onRubbish = () => child.kill('SIGKILL');
  const answer = async () => {
    try {
      await pipe.browser.send('Browser.getVersion');
    } catch {
      const end = await atMost(ENDING_MS, exited);
      throw end?.failure ?? new BrowserFailure(program, said);
    }
  };
  return { pipe, process: child, exited, up: answer() };
}
