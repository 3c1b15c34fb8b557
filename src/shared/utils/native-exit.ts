/** Reads how a process ended: exit codes arrive signed or unsigned, signals by name or number. */

const NT_FAULTS = new Map([
  [0xc0000005, 'STATUS_ACCESS_VIOLATION'],
  [0xc0000006, 'STATUS_IN_PAGE_ERROR'],
  [0xc0000017, 'STATUS_NO_MEMORY'],
  [0xc000001d, 'STATUS_ILLEGAL_INSTRUCTION'],
  [0xc0000094, 'STATUS_INTEGER_DIVIDE_BY_ZERO'],
  [0xc0000096, 'STATUS_PRIVILEGED_INSTRUCTION'],
  [0xc00000fd, 'STATUS_STACK_OVERFLOW'],
  [0xc0000374, 'STATUS_HEAP_CORRUPTION'],
  [0xc0000409, 'STATUS_STACK_BUFFER_OVERRUN'],
  [0xc0000420, 'STATUS_ASSERTION_FAILURE'],
  [0xc0000602, 'STATUS_FAIL_FAST_EXCEPTION'],
]);
const POSIX_SIGNALS = new Map([
  ['SIGILL', 4],
  ['SIGABRT', 6],
  ['SIGKILL', 9],
  ['SIGSEGV', 11],
]);
/** Something outside the process ended it before it set an exit code of its own. */
const EXTERNAL_TERMINATION = 0xffffffff;
const FAULT_EVIDENCE = ['Fatal Python error:', 'Windows fatal exception:', 'Traceback (most recent call last)'];

/** How a process ended, as far as it is known. */
export interface ProcessDeath {
  exitCode?: number | null | undefined;
  signal?: string | number | null | undefined;
}

export const finiteOrNull = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null;

/** The unsigned 32-bit form, in which codes are compared. */
export function normalizeExitCode(code: unknown): number | null {
  const number = finiteOrNull(code);
  return number !== null && number < 0 && Number.isInteger(number) ? number + 2 ** 32 : number;
}

export const normalizeSignal = (signal: unknown): number | null =>
  typeof signal === 'string' ? (POSIX_SIGNALS.get(signal.trim().toUpperCase()) ?? null) : finiteOrNull(signal);

export function ntStatusName(code: unknown): string | null {
  const normal = normalizeExitCode(code);
  return normal === null ? null : (NT_FAULTS.get(normal) ?? null);
}

/** The process died of a fault in machine code, not of a decision of its own or of somebody else. */
export function isNativeFaultExit({ exitCode, signal }: ProcessDeath): boolean {
  const number = normalizeSignal(signal);
  return number === 4 || number === 11 || ntStatusName(exitCode) !== null;
}

export const isExternalKillExit = (code: unknown): boolean => normalizeExitCode(code) === EXTERNAL_TERMINATION;

export function hasFaultEvidence(output: string | readonly string[] | undefined): boolean {
  const text = typeof output === 'string' ? output : (output ?? []).join('\n');
  return FAULT_EVIDENCE.some((mark) => text.includes(mark));
}

/** An exit code for people. Output with a fault dump speaks against a termination from outside. */
export function describeExitCode(
  code: number | null | undefined,
  unknownLabel = 'unknown',
  output?: string | readonly string[],
): string {
  const normal = normalizeExitCode(code);
  if (normal === null) return unknownLabel;
  const external = normal === EXTERNAL_TERMINATION && !hasFaultEvidence(output);
  const name = external ? 'EXTERNAL_TERMINATION' : ntStatusName(normal);
  return name === null ? `${code}` : `${code} (0x${normal.toString(16).toUpperCase().padStart(8, '0')} ${name})`;
}
