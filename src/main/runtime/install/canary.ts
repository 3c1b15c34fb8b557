/*
 * Has uv install and find a managed Python, then starts that interpreter once with a tiny import.
 * Both steps hand their failures to one helper, which decides whether the installation ends or
 * goes on. Nothing is returned: coming back without an error means only that no refusal was seen.
 */
import { posix, win32 } from 'node:path';
import { RuntimeLaunchRefusedError, runtimeLaunchRefusal } from '#main/backend/launch-refusal.ts';
import type { Runner } from '#main/runtime/runner.ts';

const CANARY_TIMEOUT_MS = 60_000;

/**
 * Finds out whether this machine lets the interpreter start, before gigabytes of packages arrive for it. Only a refusal
 * ends the installation.
 */
export async function interpreterCanary(
  uv: string,
  request: string,
  {
    project,
    env,
    run,
    signal,
    log,
  }: {
    project: string;
    env: Readonly<Record<string, string>>;
    run: Runner;
    signal: AbortSignal;
    log: (line: string) => void;
  },
): Promise<void> {
  const question = { quiet: true, timeoutMs: CANARY_TIMEOUT_MS };
  // An abort is thrown first, so that a run killed by it isn't taken for a failed check. Failures
  // that aren't a refusal are logged and forgotten.
  const unlessRefused = (program: string, error: unknown, otherwise: string) => {
    signal.throwIfAborted();
    const refusal = runtimeLaunchRefusal(program, error);
    if (refusal) throw plainRefusal(program, refusal.code);
    log(otherwise);
  };

  let python: string | undefined;
  try {
    await run(uv, ['python', 'install', '--no-bin', '--no-registry', request], project, env);
    signal.throwIfAborted();
    // The output may hold other lines, so the first one that is an absolute path, by POSIX or
    // Windows rules, is taken.
    const found = await run(uv, ['python', 'find', '--managed-python', request], project, env, question);
    python = found
      .split(/\r?\n/)
      .map((line) => line.trim())
      .find((line) => posix.isAbsolute(line) || win32.isAbsolute(line));
  } catch (error) {
    return unlessRefused(uv, error, 'Skipping the interpreter check: uv could not prepare Python here.');
  }
  if (python === undefined) return;
  try {
    // _ctypes is a compiled module, so this tests loading native code as well as starting the
    // program.
    await run(python, ['-c', 'import _ctypes'], project, env, question);
  } catch (error) {
    unlessRefused(python, error, 'The interpreter check did not pass; continuing with setup.');
  }
}

/** In the system's own words, whatever the runner has made of them. */
const plainRefusal = (program: string, code = 'UNKNOWN') =>
  new RuntimeLaunchRefusedError(program, Object.assign(new Error(`spawn ${code}`), { code, syscall: 'spawn' }));
