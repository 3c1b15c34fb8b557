interface RunOptions {
  /** Ends the program and all it started after this time, with the code "ETIMEDOUT". */
  timeoutMs?: number;
  /** The error's words then. */
  timedOut?: string;
  /** For a short question: nothing of the output is logged, and standard error follows standard output in the answer. */
  quiet?: boolean;
}

/**
 * Runs a program of the installation to its end, in the backend's environment with `env` on top, and gives what it has
 * printed. Rejects with a `RunError` when it fails, and with the system's own error code when it can't be started.
 * Without options the program may take as long as its downloads go on.
 */
export type Runner = (
  command: string,
  args: readonly string[],
  cwd: string,
  env?: Readonly<Record<string, string>>,
  options?: RunOptions,
) => Promise<string>;

export interface RunError extends Error {
  /** The exit code, or the error code of a start that failed. */
  code?: number | string | null;
  stdout?: string;
  stderr?: string;
}
