/*
 * Builds the page's files and a test host into one temporary folder and runs that host as a child
 * process for each Trial. buildHost has to finish before the first Trial, because the constructor
 * starts the built program at once. The host prints one JSON pair of name and value per line; the
 * constructor collects them in events, and next takes them out by name. page attaches a driver to
 * the browser once the window is shown. ended and browserGone wait for processes to go, and
 * removeFolder does the final clearing.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium, type Browser, type Page } from 'playwright-core';
import { build } from 'vite';

type Event = [name: string, value: unknown];

/** Everything of one test file below one folder, removed at its end. */
export const folder = mkdtempSync(join(tmpdir(), 'shell-'));
const filesDir = join(folder, 'shell');
const program = join(folder, 'host', 'host.mjs');

export async function buildHost(): Promise<void> {
  await build({ configFile: 'vite.shell.config.ts', logLevel: 'error', build: { outDir: filesDir } });
  // Dependencies are bundled in, because the program runs from the temporary folder, where Node
  // would find no node_modules of the project.
  await build({
    configFile: false,
    logLevel: 'error',
    ssr: { noExternal: true },
    build: {
      ssr: true,
      outDir: join(folder, 'host'),
      rolldownOptions: { input: 'tests/main/shell/host.ts', output: { entryFileNames: 'host.mjs' } },
    },
  });
}

/**
 * Each trial enters itself here, so that removeFolder also reaches those whose test failed before
 * its end.
 */
const trials: Trial[] = [];

export class Trial {
  readonly process: ChildProcess;
  readonly events: Event[] = [];
  readonly userDataDir: string;
  browser: Browser | undefined;

  /**
   * A given env replaces the default as a whole, so a caller who still wants the headless size has
   * to repeat it.
   */
  constructor(name: string, words: string[] = [], env: Record<string, string> = { ONDRELLE_HEADLESS: '1600x1000' }) {
    this.userDataDir = join(folder, name);
    this.process = spawn(process.execPath, [program, this.userDataDir, filesDir, ...words], {
      stdio: ['pipe', 'pipe', 'inherit'],
      env: { ...process.env, ONDRELLE_TEST_DRIVER: '1', ...env },
    });
    trials.push(this);
    // Holds the unfinished end of the last chunk. If '["ow' arrives, nothing is parsed; when
    // 'ner",1]' and a line break follow, the joined line becomes one event and rest is empty
    // again.
    let rest = '';
    this.process.stdout!.setEncoding('utf8').on('data', (text: string) => {
      const lines = (rest + text).split('\n');
      rest = lines.pop() ?? '';
      for (const line of lines) this.events.push(JSON.parse(line) as Event);
    });
  }

  /** The value of the next event of this name; every event counts once. */
  async next(name: string): Promise<unknown> {
    // 4500 rounds of 10 ms give an event at least 45 seconds to arrive. The error lists the events
    // nobody took.
    for (let patience = 0; patience < 4500; patience++) {
      const at = this.events.findIndex((event) => event[0] === name);
      if (at >= 0) return this.events.splice(at, 1)[0]![1];
      await sleep(10);
    }
    throw new Error(`"${name}" never happened; waiting: ${JSON.stringify(this.events)}`);
  }

  async page(): Promise<Page> {
    // Takes the event, so a second call waits for the window to be shown again.
    await this.next('shown');
    const port = readFileSync(join(this.userDataDir, 'browser', 'DevToolsActivePort'), 'utf8').split('\n')[0];
    this.browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    const page = this.browser
      .contexts()[0]!
      .pages()
      .find((it) => it.url().includes('ondrelle.localhost'))!;
    // Without a listener the driver itself answers the question before closing.
    page.on('dialog', () => {});
    return page;
  }

  async ended(): Promise<void> {
    for (let patience = 0; patience < 3000; patience++) {
      // A process ended by a signal keeps a null exitCode and has a signalCode instead. Reading
      // the fields also works when it ended before this call.
      if (this.process.exitCode !== null || this.process.signalCode !== null) return;
      await sleep(10);
    }
    throw new Error('The host did not end');
  }

  /** Processes of this trial's browser, whoever started them. */
  browserProcesses(): number[] {
    const profile = join(this.userDataDir, 'browser');
    const commandLine = (pid: string) => {
      const file = `/proc/${pid}/cmdline`;
      // A process can end between the check and the reading; it then counts as no match.
      try {
        return existsSync(file) ? readFileSync(file, 'utf8') : '';
      } catch {
        return '';
      }
    };
    return readdirSync('/proc')
      .filter((pid) => /^\d+$/.test(pid) && commandLine(pid).includes(profile))
      .map(Number)
      .filter((pid) => pid !== this.process.pid);
  }

  /** The port behind the page's origin, as any program of this machine could find it out. */
  originPort(): string {
    // The browser is started with a rule that maps the page's host name to a local port, and that
    // rule stands in its command line.
    const commands = this.browserProcesses().map((pid) => readFileSync(`/proc/${pid}/cmdline`, 'utf8'));
    return /MAP ondrelle\.localhost 127\.0\.0\.1:(\d+)/.exec(commands.join('\n'))![1]!;
  }

  async browserGone(): Promise<void> {
    for (let patience = 0; patience < 3000; patience++) {
      if (this.browserProcesses().length === 0) return;
      await sleep(10);
    }
    throw new Error(`The browser still runs: ${this.browserProcesses().join(' ')}`);
  }

  async end(): Promise<void> {
    // Without an earlier call of page there is no driver to detach. The browser's processes are
    // awaited after the host has ended.
    await this.browser?.close();
    this.process.kill('SIGTERM');
    await this.ended();
    await this.browserGone();
  }
}

/** After a failed test its host may still run. */
export async function removeFolder(): Promise<void> {
  for (const trial of trials) {
    // Does nothing to a host that has already ended. Its browser must be gone before the folder is
    // removed, or it could still write there.
    trial.process.kill('SIGKILL');
    await trial.browserGone();
  }
  rmSync(folder, { recursive: true, force: true });
}
