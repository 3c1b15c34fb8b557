import { run, type Launch } from '#node/programs/run.ts';
import type { AgentCommand } from './locate.ts';

export interface AgentLaunch extends Required<Pick<Launch, 'onOutput'>> {
  command: AgentCommand;
  args: readonly string[];
  cwd: string;
  env: NodeJS.ProcessEnv;
  /** Written to standard input, which then closes. */
  input?: string;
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
/** For the rest of the output. */
const READ_AFTER_EXIT_MS = 1000;

export function runAgent({ command, args, onProblem, ...launch }: AgentLaunch): RunningAgent {
  const stopping = new AbortController();
  const { signal } = stopping;
  const finished = run(command.executable, [...command.prefix, ...args], {
    ...launch,
    signal,
    graceMs: STOP_MS,
    lingerMs: READ_AFTER_EXIT_MS,
  });
  const ended = finished.then(({ started, code, failure }) => {
    if (!started) onProblem(`Agent could not start: ${failure?.message}`);
    else if (failure && !signal.aborted) onProblem(`Agent ${failure.message}`);
    return { code };
  });
  return { ended, stop: () => stopping.abort() };
}
