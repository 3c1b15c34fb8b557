import { runtimeLaunchRefusal } from '#main/backend/launch-refusal.ts';
import { run, type Launch } from '#node/programs/run.ts';
import type { RunError } from './runner.ts';

interface ProgramOptions extends Pick<Launch, 'signal' | 'timeoutMs' | 'timedOut' | 'onOutput' | 'onSpawn'> {
  /** Standard error is part of the answer too. */
  captureStderr?: boolean;
}

/** Runs a program of the runtime and gives what it has printed. Rejects with a `RunError`, or as the system refuses it. */
export async function runProgram(
  command: string,
  args: readonly string[],
  cwd: string,
  env: NodeJS.ProcessEnv,
  { captureStderr = false, ...launch }: ProgramOptions,
): Promise<string> {
  launch.signal?.throwIfAborted();
  const { started, code, output, errors, failure } = await run(command, args, { cwd, env, ...launch });
  if (!failure && code === 0) return captureStderr ? `${output}\n${errors}` : output;
  const refusal = started ? undefined : runtimeLaunchRefusal(command, failure);
  if (refusal) throw refusal;
  const error: RunError = failure ?? new Error(`Runtime setup exited with code ${code}`);
  throw Object.assign(error, { stdout: output, stderr: captureStderr ? errors : '', code: error.code ?? code });
}
