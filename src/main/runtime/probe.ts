import { execFile, spawn, type ChildProcess } from 'node:child_process';
import { RuntimeLaunchRefusedError, runtimeLaunchRefusal } from './install/launch-refusal.ts';
import type { RunError } from './runner.ts';

interface ProbeOptions {
  signal?: AbortSignal | undefined;
  /** Without it the program may take as long as it needs. */
  timeoutMs?: number | undefined;
  onOutput?: (text: string, stream: 'stdout' | 'stderr') => void;
  /** Standard error is part of the answer too. */
  captureStderr?: boolean;
  onSpawn?: (child: ChildProcess) => void;
  onClose?: (child: ChildProcess) => void;
}

const KEPT_OUTPUT = 65_536;
const KEPT_ERRORS = 4_194_304;
const END_TREE_MS = 5000;

/**
 * Asks a program one question. Settles only when the program and its streams have ended, however that came about, so
 * that its files are free again.
 */
export async function runRuntimeProbe(
  command: string,
  args: readonly string[],
  cwd: string,
  env: NodeJS.ProcessEnv,
  { signal, timeoutMs, onOutput, captureStderr = false, onSpawn, onClose }: ProbeOptions,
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
    void terminateProbe(child).then(() => {
      // Whatever got away may hold them for ever.
      child.stdout?.destroy();
      child.stderr?.destroy();
    });
  };
  const abort = () => {
    const reason: unknown = signal!.reason;
    end(reason instanceof Error ? reason : new Error('Runtime probe cancelled'));
  };
  const timer =
    timeoutMs === undefined
      ? undefined
      : setTimeout(() => {
          const message = `Runtime native import timed out after ${timeoutMs} ms`;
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
  onClose?.(child);
  if (!failure && code === 0) return captureStderr ? `${output.stdout}\n${output.stderr}` : output.stdout;
  if (failure instanceof RuntimeLaunchRefusedError) throw failure;
  const error: RunError = failure ?? new Error(`Runtime setup exited with code ${code}`);
  throw Object.assign(error, output, { code: error.code ?? code });
}

/**
 * Ends the program and whatever it has started, which may have outlived it and hold its streams. Its end must still be
 * waited for.
 */
async function terminateProbe(child: ChildProcess): Promise<void> {
  const { pid } = child;
  if (pid === undefined) return;
  if (process.platform === 'win32') {
    await new Promise<void>((done) => {
      execFile('taskkill', ['/pid', String(pid), '/T', '/F'], { windowsHide: true, timeout: END_TREE_MS }, () =>
        done(),
      );
    });
  } else {
    try {
      process.kill(-pid, 'SIGKILL');
    } catch {
      // It ended by itself meanwhile.
    }
  }
  child.kill('SIGKILL');
}
