import { spawn, type ChildProcess } from 'node:child_process';
import { basename } from 'node:path';
import { RuntimeLaunchRefusedError, runtimeLaunchRefusal } from '#main/backend/launch-refusal.ts';
import { signalTree } from '#main/process-tree.ts';
import type { RunError } from './runner.ts';

interface ProgramOptions {
  signal?: AbortSignal | undefined;
  /** Without it the program may take as long as it needs. */
  timeoutMs?: number | undefined;
  /** The error's words when that time is over. */
  timedOut?: string | undefined;
  onOutput?: (text: string, stream: 'stdout' | 'stderr') => void;
  /** Standard error is part of the answer too. */
  captureStderr?: boolean;
  onSpawn?: (child: ChildProcess) => void;
}

const KEPT_OUTPUT = 65_536;
const KEPT_ERRORS = 4_194_304;

/**
 * Runs a program and gives what it has printed. Settles only when the program and its streams have ended, however that
 * came about, so that its files are free again.
 */
export async function runProgram(
  command: string,
  args: readonly string[],
  cwd: string,
  env: NodeJS.ProcessEnv,
  { signal, timeoutMs, timedOut, onOutput, captureStderr = false, onSpawn }: ProgramOptions,
): Promise<string> {
  signal?.throwIfAborted();
  const refused = (error: unknown) => runtimeLaunchRefusal(command, error) ?? (error as Error);
  let child: ChildProcess;
  try {
    child = spawn(command, args, {
      cwd,
      env,
      stdio: 'pipe',
      windowsHide: true,
      detached: process.platform !== 'win32',
    });
  } catch (error) {
    throw refused(error);
  }

  let failure: (Error & { code?: unknown }) | undefined;
  const end = (error: Error) => {
    failure ??= error;
    const ending = child.pid === undefined ? Promise.resolve() : signalTree(child.pid, 'SIGKILL');
    void ending.then(() => {
      child.kill('SIGKILL');
      // Whatever got away may hold them for ever.
      child.stdout?.destroy();
      child.stderr?.destroy();
    });
  };
  const abort = () => {
    const reason: unknown = signal!.reason;
    end(reason instanceof Error ? reason : new Error('Cancelled'));
  };
  const timer =
    timeoutMs === undefined
      ? undefined
      : setTimeout(() => {
          const message = timedOut ?? `${basename(command)} did not end within ${timeoutMs / 1000} s`;
          end(Object.assign(new Error(message), { code: 'ETIMEDOUT' }));
        }, timeoutMs);
  signal?.addEventListener('abort', abort, { once: true });

  const output = { stdout: '', stderr: '' };
  for (const stream of ['stdout', 'stderr'] as const) {
    child[stream]?.setEncoding('utf8').on('data', (text: string) => {
      if (stream === 'stdout') output.stdout = (output.stdout + text).slice(-KEPT_OUTPUT);
      else if (captureStderr) output.stderr = (output.stderr + text).slice(-KEPT_ERRORS);
      onOutput?.(text, stream);
    });
  }
  child.stdin?.on('error', () => {});
  const closed = new Promise<number | null>((done) => {
    child.once('error', (error) => {
      failure ??= refused(error);
      if (child.pid === undefined) done(null);
    });
    child.once('close', done);
  });
  onSpawn?.(child);
  if (signal?.aborted) abort();

  const code = await closed;
  clearTimeout(timer);
  signal?.removeEventListener('abort', abort);
  if (!failure && code === 0) return captureStderr ? `${output.stdout}\n${output.stderr}` : output.stdout;
  if (failure instanceof RuntimeLaunchRefusedError) throw failure;
  const error: RunError = failure ?? new Error(`Runtime setup exited with code ${code}`);
  throw Object.assign(error, output, { code: error.code ?? code });
}
