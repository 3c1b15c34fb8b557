import { spawn, type ChildProcess } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { chmod, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium, type ConsoleMessage, type Page } from 'playwright-core';
import { afterAll, inject, onTestFinished } from 'vitest';
import type { OndrelleBridge } from '#bridge/table.ts';
import { BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import { freePort } from './free-port.ts';
import { processesWith } from './processes.ts';
import { makeSettledProfile, moveIn } from './settled-profile.ts';

declare global {
  /** Of the application's page, as scripts given to `evaluate` see it. */
  interface Window {
    readonly ondrelle: OndrelleBridge;
  }
}

const HOST = join(import.meta.dirname, '../../dist/main/index.js');

/** Stands in for the programs that would need a person: notes what it is asked, answers what the test has laid out. */
const STAND_IN = `#!/bin/sh
cd "$(dirname "$0")/.." || exit 1
printf '%s\\n' "$(basename "$0") $*" >> asked
[ "$(basename "$0")" = zenity ] || exit 0
answer=$(head -n 1 answers 2>/dev/null)
sed -i 1d answers 2>/dev/null
[ -n "$answer" ] || exit 1
printf '%s\\n' "$answer"
`;

export interface AppOptions {
  args?: readonly string[];
  env?: Record<string, string | undefined>;
  /** What Node.js is to run in place of the built host. */
  script?: string;
  /** An application that starts by itself, in place of Node.js with a script. */
  program?: string;
  /** Starts on the folders of an application that ran before. */
  after?: App;
  /** Leaves the way through the first start to the test; else the studio opens at once. */
  firstStart?: boolean;
  /** Lays out what another version has left in the folders. */
  layOut?: (folders: App['folders']) => Promise<void>;
}

/** The built application, running on folders of its own. */
export interface App {
  host: ChildProcess;
  /** Everything lies in `root`; `data` belongs to the speech backend. */
  folders: { root: string; home: string; userData: string; data: string };
  /** The speech backend's. */
  port: number;
  /** The page in the application's window. */
  page(): Promise<Page>;
  /** The page of the application that has started by itself in the place of this one. */
  nextPage(): Promise<Page>;
  /** What the host has written to its console. */
  output(): string;
  /** The most memory that the host has held so far, in megabytes. */
  highestMemory(): number;
  /** Starts the application once more beside this one; gives its exit code. */
  launch(...args: string[]): Promise<number | null>;
  /** What the coming dialogs answer: a path, a button's text, or null to cancel. */
  answerDialogs(...answers: (string | null)[]): Promise<void>;
  /** What went wrong in the page without being caught. A test fails by any such fault that it doesn't take from here. */
  takeFaults(): string[];
  /** The dialogs shown and addresses opened so far, as command lines. */
  asked(): Promise<string[]>;
  /** The exit code, once the host has ended by whatever cause. */
  ended: Promise<number | null>;
  /** Waits for the end of every process that this application has started. */
  gone(): Promise<void>;
  /** As Ctrl+C at the terminal that it was started from. */
  interrupt(): void;
  /** Quits in good order, with nothing left behind. */
  quit(): Promise<void>;
}

/** Asks again and again until there is an answer. */
export async function until<Value>(what: string, probe: () => Value | Promise<Value>, ms = 60_000) {
  for (const deadline = Date.now() + ms; ; await sleep(20)) {
    const value = await probe();
    if (value) return value;
    if (Date.now() > deadline) throw new Error(`Waited ${ms} ms for ${what}`);
  }
}

/** Asked of the browser: a page that a test holds always believes itself in front. */
export async function windowState(page: Page): Promise<string | undefined> {
  const session = await page.context().newCDPSession(page);
  const { bounds } = await session.send('Browser.getWindowForTarget');
  await session.detach();
  return bounds.windowState;
}

async function makeFolders(): Promise<App['folders']> {
  const root = await mkdtemp(join(tmpdir(), 'ondrelle-app-'));
  const home = join(root, 'home');
  // Where an application's folder is known as its own.
  const folders = { root, home, userData: join(home, '.config/Ondrelle'), data: join(root, 'data') };
  for (const folder of [folders.userData, folders.data, join(root, 'bin')]) await mkdir(folder, { recursive: true });
  for (const program of ['zenity', 'xdg-open', 'gdbus']) {
    const file = join(root, 'bin', program);
    await writeFile(file, STAND_IN);
    await chmod(file, 0o755);
  }
  return folders;
}

let settled: Promise<string> | undefined;
/** Opens the studio at once. Only runs that start many applications bring a profile for it. */
async function settle({ userData }: App['folders']): Promise<void> {
  settled ??= Promise.resolve(inject('settledProfile') ?? makeSettledProfile());
  await moveIn(join(userData, 'browser'), await settled);
}

/** Begins every line that the page prints about a fault which nothing has caught. */
const FAULT = '[Ondrelle UI]';
/** The faults of each application, by its root. */
const faults = new Map<string, string[]>();

async function discard(root: string): Promise<void> {
  for (const { pid } of processesWith(root)) {
    try {
      process.kill(pid, 'SIGKILL');
    } catch {
      // It has ended with another one.
    }
  }
  await until('the processes to end', () => processesWith(root).length === 0);
  await rm(root, { recursive: true, force: true, maxRetries: 5 });
  const left = faults.get(root) ?? [];
  if (left.length > 0) throw new Error(`The page reported:\n${left.join('\n')}`);
}

/** Roots of applications that were started for a whole file. */
const shared = new Set<string>();
afterAll(async () => {
  const ends = await Promise.allSettled([...shared].map(discard));
  for (const end of ends) if (end.status === 'rejected') throw end.reason;
});

/**
 * Starts the application without a display. What the test leaves running ends with the test, or with the file when it
 * was started in `beforeAll`.
 */
export async function startApp({
  args = [],
  env = {},
  script = HOST,
  program,
  after,
  firstStart = false,
  layOut = settle,
}: AppOptions = {}): Promise<App> {
  const folders = after?.folders ?? (await makeFolders());
  const { root, home, userData, data } = folders;
  if (!after) {
    if (!firstStart) await layOut(folders);
    try {
      onTestFinished(() => discard(root));
    } catch {
      shared.add(root);
    }
  }
  const port = after?.port ?? (await freePort());
  const appEnv = {
    ...process.env,
    HOME: home,
    XDG_CONFIG_HOME: undefined,
    XDG_RUNTIME_DIR: undefined,
    DBUS_SESSION_BUS_ADDRESS: undefined,
    PATH: `${join(root, 'bin')}${delimiter}${process.env['PATH']}`,
    KESTRANE_PORT: String(port),
    KESTRANE_DATA_DIR: data,
    // Nobody is ever phoned.
    KESTRANE_TELEPHONY_URL: 'http://127.0.0.1:9',
    HF_ENDPOINT: 'http://127.0.0.1:9',
    ONDRELLE_HEADLESS: '1600x1000',
    ONDRELLE_TEST_DRIVER: '1',
    ...env,
  };
  const [command, first] = program ? [program, []] : [process.execPath, [script]];
  const start = (more: readonly string[]) =>
    spawn(command, [...first, `--user-data-dir=${userData}`, ...more], { env: appEnv, detached: true });

  const reported = faults.get(root) ?? [];
  faults.set(root, reported);
  const listen = (message: ConsoleMessage) => {
    if (message.text().startsWith(FAULT)) reported.push(message.text());
  };

  const driver = join(userData, 'browser/DevToolsActivePort');
  await rm(driver, { force: true });
  const host = start(args);
  let output = '';
  for (const stream of [host.stdout, host.stderr]) stream.on('data', (text: Buffer) => (output += text.toString()));
  const ended = new Promise<number | null>((resolve) => host.once('exit', resolve));

  let attached: Promise<Page> | undefined;
  async function attach(restarted: boolean): Promise<Page> {
    const browser = await until('the window', async () => {
      if (host.exitCode !== null && !restarted) throw new Error(`The application ended by itself:\n${output}`);
      const [driverPort] = (await readFile(driver, 'utf8').catch(() => '')).split('\n');
      if (!driverPort) return undefined;
      const connection = chromium.connectOverCDP(`http://127.0.0.1:${driverPort}`);
      // The application before it may have left its number.
      return await (restarted ? connection.catch(() => undefined) : connection);
    });
    const pages = () => browser.contexts().flatMap((context) => context.pages());
    const page = await until('the page', () => pages().find((open) => open.url().startsWith(BROWSER_ORIGIN))).catch(
      () => {
        const shown = pages().map((open) => open.url());
        throw new Error(`The window shows ${shown.join(', ') || 'nothing'}:\n${output}`);
      },
    );
    for (const message of await page.consoleMessages()) listen(message);
    page.on('console', listen);
    page.setDefaultTimeout(60_000);
    await page.waitForSelector('#root > *');
    // Most tests are about speech: they begin where it is made, not at the studio's front door.
    if (!firstStart) await page.evaluate(() => void (location.hash ||= '#/clone'));
    return page;
  }

  const gone = async () => {
    await until('every process to end', () => processesWith(root).length === 0).catch(() => {
      const left = processesWith(root).map(({ pid, command }) => `${pid} ${command}`);
      throw new Error(`Left running:\n${left.join('\n')}`);
    });
  };

  return {
    host,
    folders,
    port,
    ended,
    gone,
    page: () => (attached ??= attach(false)),
    async nextPage() {
      await ended;
      return await attach(true);
    },
    output: () => output,
    highestMemory: () => Number(/VmHWM:\s+(\d+) kB/.exec(readFileSync(`/proc/${host.pid}/status`, 'utf8'))![1]) / 1024,
    launch: (...more) => new Promise((resolve) => start(more).once('exit', resolve)),
    answerDialogs: (...answers) =>
      writeFile(join(root, 'answers'), answers.map((answer) => `${answer ?? ''}\n`).join('')),
    takeFaults: () => reported.splice(0),
    asked: async () => (await readFile(join(root, 'asked'), 'utf8').catch(() => '')).split('\n').filter(Boolean),
    interrupt: () => void process.kill(-host.pid!, 'SIGINT'),
    async quit() {
      host.kill('SIGTERM');
      await ended;
      await gone();
    },
  };
}
