import { spawn } from 'node:child_process';
import { Readable } from 'node:stream';
import { atMost } from '#node/at-most.ts';
import { OWN_GROUP, signalTree } from '#node/programs/process-tree.ts';
import { readLines, type Stream } from './backend-log.ts';
import type { LaunchCommand } from './spawn-plan.ts';

const TERMINATE_MS = 2000;
const LAST_WAIT_MS = 3000;

export interface ProcessEvents {
  line(text: string, stream: Stream): void;
  /** A pipe to the process broke; the process itself may go on. */
  pipeFailed(text: string): void;
  /** It could not be started. */
  failed(error: NodeJS.ErrnoException): void;
  exited(code: number | null, signal: NodeJS.Signals | null): void;
}

export interface BackendProcess {
  readonly pid: number | undefined;
  readonly running: boolean;
  /** Ends the process and everything it started. */
  kill(): Promise<void>;
}

/** Starts the backend in a process group of its own. May throw instead of reporting a failure. */
export function startProcess(
  { argv, cwd }: LaunchCommand,
  { env, stdio, drainFd }: { env: Record<string, string>; stdio: 'pipe'[]; drainFd: number | null },
  events: ProcessEvents,
): BackendProcess {
  const child = spawn(argv[0]!, argv.slice(1), {
    cwd,
    env,
    stdio,
    ...OWN_GROUP,
  });
  const ended = new Promise<void>((done) => {
    child.once('exit', (code, signal) => {
      done();
      events.exited(code, signal);
    });
    child.once('error', (error) => {
      if (child.pid !== undefined) return;
      done();
      events.failed(error);
    });
  });
  // This pipe stays open for as long as the host lives: its end tells the backend to end, however the host died.
  child.stdin?.on('error', () => {});
  for (const [readable, stream] of [
    [child.stdout, 'out'],
    [child.stderr, 'err'],
  ] as const) {
    if (!readable) continue;
    readLines(
      readable,
      (text) => events.line(text, stream),
      (error) => events.pipeFailed(`Backend ${stream} stream failed: ${error.message}`),
    );
  }
  const drain = drainFd === null ? undefined : child.stdio[drainFd];
  if (drain instanceof Readable) {
    readLines(
      drain,
      () => {},
      (error) => events.pipeFailed(`Backend drain stream failed: ${error.message}`),
    );
  }

  const running = () => child.pid !== undefined && child.exitCode === null && child.signalCode === null;
  const end = ended.then(() => true);
  const endsWithin = (ms: number) => atMost(ms, end);
  return {
    pid: child.pid,
    get running() {
      return running();
    },
    async kill() {
      if (!running()) return;
      await signalTree(child.pid!, 'SIGTERM');
      if (!(await endsWithin(TERMINATE_MS))) await signalTree(child.pid!, 'SIGKILL');
      child.stdin?.destroy();
      await endsWithin(LAST_WAIT_MS);
    },
  };
}
