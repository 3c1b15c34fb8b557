/**
 * The system would not start a program of the runtime. It is no broken runtime: to install it again changes nothing, so
 * this error passes through everything that otherwise answers "not ready".
 */
export class RuntimeLaunchRefusedError extends Error {
  override readonly name = 'RuntimeLaunchRefusedError';
  readonly program: string;
  readonly code: string | undefined;

  constructor(program: string, cause: NodeJS.ErrnoException) {
    super(cause.message, { cause });
    this.program = program;
    this.code = cause.code;
  }
}

/** Tells a refused start from every other failure of a program. */
export function runtimeLaunchRefusal(program: string, error: unknown): RuntimeLaunchRefusedError | undefined {
  if (error instanceof RuntimeLaunchRefusedError) return error;
  const { code, syscall } = (error ?? {}) as NodeJS.ErrnoException;
  const refused = code === 'UNKNOWN' || code === 'EACCES' || code === 'EPERM';
  return refused && (syscall === undefined || /^spawn(?: |$)/.test(syscall))
    ? new RuntimeLaunchRefusedError(program, error as NodeJS.ErrnoException)
    : undefined;
}
