import { spawn, type ChildProcess } from 'node:child_process';
import { basename } from 'node:path';
import type { Readable } from 'node:stream';
import { endWithParent } from './end-with-parent.ts';
import { OWN_GROUP, signalTree } from './process-tree.ts';

export type OutputStream = 'stdout' | 'stderr';

export interface Launch {
  cwd?: string | undefined;
  /** This process's own, unless another one is given. */
  env?: NodeJS.ProcessEnv;
  /** For the program to read. One that is still coming ends the program where it fails. */
  input?: string | Readable | undefined;
  /** Ends the program, with all that it has started. */
  signal?: AbortSignal | undefined;
  /** So long it is only asked to end, before it is ended. */
  graceMs?: number;
  /** Without it the program may take as long as it needs. */
  timeoutMs?: number | undefined;
  /** What is said when that time is over. */
  timedOut?: string | undefined;
  /** After the program's end its output is read for so long: what it has left running may hold that open for ever. */
  lingerMs?: number;
  /** Gets whole characters, whichever way the program has cut them. */
  onOutput?: ((text: string, stream: OutputStream) => void) | undefined;
  /** Gets what the program writes to its standard output when that is no text; none of it is kept. */
  onBytes?: ((piece: Uint8Array) => void) | undefined;
  onSpawn?: ((child: ChildProcess) => void) | undefined;
}

export interface Finished {
  started: boolean;
  /** None when a signal has ended the program, or it never started. */
  code: number | null;
  /** The last of what it has said. */
  output: string;
  errors: string;
  /** Why it could not start or go on: the system's own error, "ETIMEDOUT", or the reason of the signal. */
  failure?: (Error & { code?: unknown }) | undefined;
}

const KEPT = 4_194_304;
/** The program went away before it had read or written everything. Its end says what there is to say. */
const EARLY_END = new Set(['EPIPE', 'ECONNRESET', 'ERR_STREAM_DESTROYED', 'ERR_STREAM_PREMATURE_CLOSE']);

/** The reason that a signal has by itself says nothing. */
const reasonOf = ({ reason }: AbortSignal): Error =>
  reason instanceof Error && !(reason instanceof DOMException) ? reason : new Error('Cancelled');

/**
 * Runs a program to its end, and never rejects. By then the program and its output have ended, however that came about, so
 * that its files are free again. It ends with this process, too. Arguments are a list: no shell ever reads them.
 */
export async function run(command: string, args: readonly string[], launch: Launch = {}): Promise<Finished> {
  const { cwd, env, input, signal, graceMs = 0, timeoutMs, timedOut, lingerMs, onOutput, onBytes, onSpawn } = launch;
  const said = { stdout: '', stderr: '' };
  let failure: Finished['failure'];
  const finish = (code: number | null, started: boolean): Finished => {
    const [output, errors] = [said.stdout, said.stderr].map((text) => text.slice(-KEPT)) as [string, string];
    return { started, code, output, errors, failure };
  };

  let child: ChildProcess;
  try {
    signal?.throwIfAborted();
    child = spawn(command, args, { cwd, env, stdio: 'pipe', ...OWN_GROUP });
  } catch (error) {
    failure = error as Error;
    return finish(null, false);
  }
  const unwatch = endWithParent(child);

  let exited = false;
  /** Runs out when the program, or what it has left behind, is too slow to end. */
  let patience: NodeJS.Timeout | undefined;
  const closeOutput = () => {
    child.stdout?.destroy();
    child.stderr?.destroy();
  };
  const endTree = async () => {
    if (child.pid !== undefined) await signalTree(child.pid, 'SIGKILL');
    child.kill('SIGKILL');
    // Whatever got away may hold it for ever.
    closeOutput();
  };
  const end = (reason: Error) => {
    failure ??= reason;
    if (graceMs === 0 || exited || process.platform === 'win32') return void endTree();
    child.kill('SIGTERM');
    patience = setTimeout(() => void endTree(), graceMs);
  };
  const abort = () => end(reasonOf(signal!));
  signal?.addEventListener('abort', abort, { once: true });
  const giveUp = () => {
    const message = timedOut ?? `${basename(command)} did not end within ${timeoutMs! / 1000} s`;
    end(Object.assign(new Error(message), { code: 'ETIMEDOUT' }));
  };
  const limit = timeoutMs === undefined ? undefined : setTimeout(giveUp, timeoutMs);

  for (const stream of ['stdin', 'stdout', 'stderr'] as const) {
    child[stream]?.on('error', (error: NodeJS.ErrnoException) => {
      if (!EARLY_END.has(error.code ?? '')) failure ??= new Error(`${stream} stream failed: ${error.message}`);
    });
  }
  if (onBytes) child.stdout?.on('data', onBytes);
  for (const stream of onBytes ? (['stderr'] as const) : (['stdout', 'stderr'] as const)) {
    child[stream]?.setEncoding('utf8').on('data', (text: string) => {
      said[stream] += text;
      if (said[stream].length > 2 * KEPT) said[stream] = said[stream].slice(-KEPT);
      onOutput?.(text, stream);
    });
  }
  const closed = new Promise<number | null>((resolve) => {
    child.once('error', (error) => {
      failure ??= error;
      if (child.pid === undefined) resolve(null);
    });
    child.once('exit', () => {
      exited = true;
      if (patience) void endTree();
      else if (lingerMs !== undefined) patience = setTimeout(closeOutput, lingerMs);
    });
    child.once('close', resolve);
  });
  if (typeof input === 'object') input.on('error', end).pipe(child.stdin!);
  else child.stdin?.end(input);
  onSpawn?.(child);

  const code = await closed;
  clearTimeout(limit);
  clearTimeout(patience);
  signal?.removeEventListener('abort', abort);
  if (typeof input === 'object') input.off('error', end);
  unwatch();
  return finish(code, child.pid !== undefined);
}
