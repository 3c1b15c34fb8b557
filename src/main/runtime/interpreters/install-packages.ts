/*
 * Runs pip in the interpreter of an agreed repair plan and turns success and failure alike into
 * one result with pip's text. What pip prints goes to the caller piece by piece while it runs, and
 * once more as a whole at the end.
 */
import { runProgram } from '#main/runtime/run-program.ts';
import type { RunError } from '#main/runtime/runner.ts';
import type { PythonRepairOutput, PythonRepairPlan } from '#shared/wire/python-runtime.ts';
import { sanitizedPythonEnvironment } from './sanitized-environment.ts';
import type { PythonCheckHost } from './validate-python.ts';

const INSTALL_TIMEOUT = { timeoutMs: 900_000, timedOut: 'Installing the packages timed out after 15 minutes' };
const PIP_INSTALL = ['-m', 'pip', 'install', '--disable-pip-version-check', '--no-input'];

/** Installs what the plan names, and nothing else, into the interpreter's environment. Gives all that pip said. */
export async function installPackages(
  { interpreter, packages }: PythonRepairPlan,
  { env, platform, bundle }: PythonCheckHost,
  { signal, onOutput }: { signal: AbortSignal; onOutput: (output: PythonRepairOutput) => void },
): Promise<{ output: string; failed: boolean }> {
  try {
    const output = await runProgram(
      interpreter,
      [...PIP_INSTALL, ...packages],
      bundle,
      sanitizedPythonEnvironment(env, platform),
      {
        captureStderr: true,
        ...INSTALL_TIMEOUT,
        signal,
        onOutput: (text, stream) => onOutput({ text, stream }),
      },
    );
    return { output, failed: false };
  } catch (error) {
    // What was printed before a failure comes attached to the error. An abort before the start has
    // neither stream, so the empty defaults leave just the message to tell.
    const { stdout = '', stderr = '', message } = error as RunError;
    return { output: [stdout, stderr, message].join('\n'), failed: true };
  }
}
