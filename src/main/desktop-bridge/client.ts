import { spawn, type ChildProcessWithoutNullStreams } from 'node:child_process';
import { OWN_GROUP, signalTree } from '#node/programs/process-tree.ts';
import { failureFrom } from '#shared/utils/known-failure.ts';
import type { Reason } from '#shared/wire/reason.ts';
import type { Delivery } from './desktop.ts';

/** The largest number that both sides hold exactly counts the sessions. */
export const isSession = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) > 0;

export interface ShortcutEvent {
  pressed: boolean;
  session: number;
}
export type DictationDelivery = Delivery & { session: number };
export type DesktopCommand = { method: string } & Record<string, unknown>;

interface Pending {
  resolve: (result: unknown) => void;
  reject: (error: Error) => void;
  timer: NodeJS.Timeout;
}

const REQUEST_MS = 30_000;
/** An upload lasts, and the system may ask the person about a shortcut. */
const PATIENCE_MS: Record<string, number> = { watch_enqueue: 3_600_000, set_shortcut: 300_000 };
const LONGEST_LINE = 1_048_576;
const CLOSING_MS = 1000;
/** Enough for the last words of a program that breaks down. */
const LAST_WORDS = 4000;

/**
 * The application's line to the desktop bridge. One client stands for one run of that program: after any
 * failure it is closed for good, and no request is ever sent twice, since the words may have been typed already.
 */
export class DesktopBridgeClient {
  readonly #command: readonly [string, ...string[]];
  readonly #ownerPid: number;
  readonly #onShortcut: (event: ShortcutEvent) => void;
  readonly #onDelivery: (delivery: DictationDelivery) => void;
  readonly #pending = new Map<number, Pending>();
  #child: ChildProcessWithoutNullStreams | undefined;
  #closed = false;
  #nextId = 1;
  #unread = '';
  #tellEnded: (reason: Error) => void = () => {};
  /** Resolves with the reason once the client is closed. */
  readonly ended = new Promise<Error>((resolve) => (this.#tellEnded = resolve));

  constructor({
    command,
    ownerPid = process.pid,
    onShortcut = () => {},
    onDelivery = () => {},
  }: {
    command: readonly [string, ...string[]];
    ownerPid?: number;
    onShortcut?: (event: ShortcutEvent) => void;
    onDelivery?: (delivery: DictationDelivery) => void;
  }) {
    this.#command = command;
    this.#ownerPid = ownerPid;
    this.#onShortcut = onShortcut;
    this.#onDelivery = onDelivery;
  }

  get closed(): boolean {
    return this.#closed;
  }

  async request<Result = unknown>(command: DesktopCommand): Promise<Result> {
    if (this.#closed) throw new Error('Native output connection closed');
    const child = (this.#child ??= this.#start());
    const id = this.#nextId++;
    return new Promise<Result>((resolve, reject) => {
      const timer = setTimeout(
        () => this.#fail(new Error('Native output request timed out')),
        PATIENCE_MS[command.method] ?? REQUEST_MS,
      );
      this.#pending.set(id, { resolve: resolve as Pending['resolve'], reject, timer });
      child.stdin.write(`${JSON.stringify({ id, ...command })}\n`);
    });
  }

  close(): void {
    const child = this.#child;
    if (!this.#end(new Error('Native output connection closed')) || !child) return;
    child.stdin.end();
    const timer = setTimeout(() => void this.#kill(), CLOSING_MS);
    child.once('exit', () => clearTimeout(timer));
  }

  #start(): ChildProcessWithoutNullStreams {
    const [program, ...args] = this.#command;
    const child = spawn(program, [...args, String(this.#ownerPid)], {
      // Every bridge gets it, to know the application's windows by. The one for X11 has no need of it.
      env: { ...process.env, ONDRELLE_DESKTOP_EXE: process.execPath },
      stdio: 'pipe',
      ...OWN_GROUP,
    });
    const fail = (error: Error) => this.#fail(error);
    for (const source of [child, child.stdin, child.stdout, child.stderr]) source.on('error', fail);
    let said = '';
    child.stderr.setEncoding('utf8').on('data', (text: string) => (said = (said + text).slice(-LAST_WORDS)));
    child.stdout.setEncoding('utf8').on('data', (text: string) => this.#read(text));
    // Only by then all of its last words are here.
    child.once('close', () => this.#end(new Error('Native output helper exited', { cause: said.trim() })));
    return child;
  }

  #read(text: string): void {
    this.#unread += text;
    for (let end = this.#unread.indexOf('\n'); end >= 0 && !this.#closed; end = this.#unread.indexOf('\n')) {
      const line = this.#unread.slice(0, end);
      this.#unread = this.#unread.slice(end + 1);
      try {
        this.#receive(JSON.parse(line) as Record<string, unknown>);
      } catch (error) {
        this.#fail(error as Error);
      }
    }
    if (this.#unread.length > LONGEST_LINE) this.#fail(new Error('Invalid native output response'));
  }

  #receive({ event, ...said }: Record<string, unknown>): void {
    if (event === 'delivered') return this.#onDelivery(said as unknown as DictationDelivery);
    const { pressed, session, id, error, reason, result } = said;
    if (event === 'shortcut') {
      if (typeof pressed !== 'boolean' || !isSession(session)) throw new Error('Invalid shortcut event');
      return this.#onShortcut({ pressed, session });
    }
    const waiting = this.#pending.get(id as number);
    if (!waiting) throw new Error('Unexpected native output response');
    this.#pending.delete(id as number);
    clearTimeout(waiting.timer);
    if (error) {
      const message = typeof error === 'string' ? error : JSON.stringify(error);
      waiting.reject(failureFrom(message, reason as Reason | undefined));
    } else waiting.resolve(result);
  }

  #fail(reason: Error): void {
    if (this.#end(reason)) void this.#kill();
  }

  /** False when it had ended before. */
  #end(reason: Error): boolean {
    if (this.#closed) return false;
    this.#closed = true;
    for (const { reject, timer } of this.#pending.values()) {
      clearTimeout(timer);
      reject(reason);
    }
    this.#pending.clear();
    this.#tellEnded(reason);
    return true;
  }

  async #kill(): Promise<void> {
    const { pid, exitCode, signalCode } = this.#child ?? {};
    if (pid !== undefined && exitCode === null && signalCode === null) await signalTree(pid, 'SIGKILL');
  }
}
