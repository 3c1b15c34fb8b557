import { spawn, type ChildProcess } from 'node:child_process';
import { endWithHost } from '#main/end-with-host.ts';
import { signalTree } from '#main/process-tree.ts';
import type { AgentCommand } from './locate.ts';

export interface AgentLaunch {
  command: AgentCommand;
  args: readonly string[];
  cwd: string;
  env: NodeJS.ProcessEnv;
  /** Written to standard input, which then closes. */
  input?: string;
  /** Whole characters, whichever way the program has cut them. */
  onOutput: (text: string, stream: 'stdout' | 'stderr') => void;
  /** What went wrong with the program or the way to it; its end follows all the same. */
  onProblem: (message: string) => void;
}

export interface AgentEnd {
  /** None: a signal ended the program, or it never started. */
  code: number | null;
}

export interface RunningAgent {
  /** Never rejects. By then the program and all its output have ended. */
  readonly ended: Promise<AgentEnd>;
  /** Asks the program to end, and ends it with all that it has started when it doesn't. */
  stop(): void;
}

const STOP_MS = 5000;
/** For the rest of the output. What a program leaves running may hold it open for ever. */
const READ_AFTER_EXIT_MS = 1000;
/** The program went away before it had read or written everything. Its end says what there is to say. */
const EARLY_END = new Set(['EPIPE', 'ECONNRESET', 'ERR_STREAM_DESTROYED', 'ERR_STREAM_PREMATURE_CLOSE']);

export function runAgent({ command, args, cwd, env, input, onOutput, onProblem }: AgentLaunch): RunningAgent {
  const notStarted = (error: unknown) => onProblem(`Agent could not start: ${(error as Error).message}`);
  let child: ChildProcess;
  try {
    child = spawn(command.executable, [...command.prefix, ...args], {
      cwd,
      env,
      stdio: 'pipe',
      windowsHide: true,
      // Its own group, so that what it starts can be ended with it.
      detached: process.platform !== 'win32',
    });
  } catch (error) {
    notStarted(error);
    return { ended: Promise.resolve({ code: null }), stop: () => {} };
  }
  const unwatch = endWithHost(child);

  const closeOutput = () => {
    child.stdout?.destroy();
    child.stderr?.destroy();
  };
  for (const stream of ['stdin', 'stdout', 'stderr'] as const) {
    child[stream]?.on('error', (error: NodeJS.ErrnoException) => {
      if (!EARLY_END.has(error.code ?? '')) onProblem(`Agent ${stream} stream failed: ${error.message}`);
    });
  }
  for (const stream of ['stdout', 'stderr'] as const) {
    child[stream]?.setEncoding('utf8').on('data', (text: string) => onOutput(text, stream));
  }
  child.stdin?.end(input);

  let stopped = false;
  let exited = false;
  /** Runs out when the program, or what it has left behind, is too slow to end. */
  let patience: NodeJS.Timeout | undefined;
  const endTree = () => {
    if (child.pid === undefined) return;
    void signalTree(child.pid, 'SIGKILL').then(closeOutput);
  };
  const ended = new Promise<AgentEnd>((resolve) => {
    child.once('error', (error) => {
      if (child.pid !== undefined) return onProblem(error.message);
      notStarted(error);
      resolve({ code: null });
    });
    child.once('exit', () => {
      exited = true;
      if (stopped) endTree();
      else patience = setTimeout(closeOutput, READ_AFTER_EXIT_MS);
    });
    child.once('close', (code) => resolve({ code }));
  });
  void ended.then(() => {
    clearTimeout(patience);
    unwatch();
  });

  return {
    ended,
    stop() {
      if (stopped) return;
      stopped = true;
      if (exited || process.platform === 'win32') return endTree();
      child.kill('SIGTERM');
      patience = setTimeout(endTree, STOP_MS);
    },
  };
}
