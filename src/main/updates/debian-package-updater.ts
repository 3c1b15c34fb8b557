import { spawn, type ChildProcess } from 'node:child_process';
import { closeSync, openSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { run } from '#node/programs/run.ts';
import type { LoadedFile } from './loaded-file.ts';
import type { PlatformUpdater } from './platform-updater.ts';

/** `pkexec` ends so when the person has closed its question, or may not answer it. */
const REFUSALS = [126, 127];

/** Has the person's leave, and waits for the application's end. */
interface Installer {
  program: ChildProcess;
  /** Rejects unless the installer says this next. */
  hear: (word: string) => Promise<void>;
}

/**
 * For the application as a package of Debian. Installing it takes the rights of root, which the system lends to the
 * package's own installer (`scripts/package/debian`) once somebody has given their password.
 */
export class DebianPackageUpdater implements PlatformUpdater {
  readonly payloadExtension = '.deb';
  readonly installsOnQuit = false;
  readonly pendingFolder: string;
  readonly #program: string;
  #installer: Promise<Installer> | undefined;

  constructor(program: string, pendingFolder: string) {
    this.#program = program;
    this.pendingFolder = pendingFolder;
  }

  async versionOf(path: string): Promise<string | undefined> {
    const { output } = await run('dpkg-deb', ['--show', '--showformat=${Package} ${Version}', path]);
    // A beta sorts before its version there, which takes another sign.
    return /^ondrelle (\S+)$/.exec(output)?.[1]?.replace('~', '-');
  }

  async askLeave(payload: LoadedFile): Promise<void> {
    // Asked once: work may have kept the application from ending since.
    this.#installer ??= this.#start(payload);
    await this.#installer;
  }

  async install(): Promise<void> {
    if (!this.#installer) throw new Error('The installer ended before the application did');
    const { program, hear } = await this.#installer;
    program.stdin!.write('install\n');
    await hear('installing');
  }

  lastTrouble(): string | undefined {
    try {
      const lines = readFileSync(this.#record, 'utf8').trim().split('\n');
      return lines.findLast((line) => /^(E|dpkg):/.test(line)) ?? lines.at(-1);
    } catch {
      return undefined;
    }
  }

  get #record(): string {
    return join(this.pendingFolder, 'installation.log');
  }

  async #start({ path, sha512 }: LoadedFile): Promise<Installer> {
    const record = openSync(this.#record, 'w', 0o600);
    const program = spawn('pkexec', [this.#program, path, Buffer.from(sha512, 'base64').toString('hex')], {
      // It outlives the application, and the terminal that this was started from.
      detached: true,
      stdio: ['pipe', 'pipe', record],
    });
    closeSync(record);
    const ended = new Promise<never>((_, reject) => {
      program.once('error', reject);
      program.once('close', (code) => {
        this.#installer = undefined;
        const refused = REFUSALS.includes(code!);
        reject(new Error((refused ? undefined : this.lastTrouble()) || 'Nobody has given leave to install the update'));
      });
    });
    ended.catch(() => {});
    program.stdin!.on('error', () => {});
    const lines = createInterface({ input: program.stdout! })[Symbol.asyncIterator]();
    const hear = async (word: string) => {
      const { value } = await lines.next();
      if (value !== word) await ended;
    };
    await hear('ready');
    return { program, hear };
  }
}
