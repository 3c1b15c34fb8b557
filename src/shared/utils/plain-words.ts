const place = (path: string | undefined) => path ?? 'A file that is needed';

const noAccess = (path?: string) => `${place(path)} can’t be opened or changed: Ondrelle has no right to it.`;
const missing = (path?: string) => `${place(path)} is not there.`;
const deadDisk = (path?: string) => `${place(path)} can’t be reached: its disk doesn’t answer.`;
const fullDisk = () => 'The disk is full';
const noWay = () => 'There is no connection to that computer.';
const cutOff = () => 'The connection broke off.';

/** By the system's codes. */
const TEXTS: Readonly<Record<string, (path?: string) => string>> = {
  ENOSPC: fullDisk,
  EDQUOT: fullDisk,
  EROFS: (path) => `${place(path)} can’t be changed: its disk is write-protected.`,
  EACCES: noAccess,
  EPERM: noAccess,
  ENOENT: missing,
  ENOTDIR: missing,
  EIO: deadDisk,
  ENODEV: deadDisk,
  ENXIO: deadDisk,
  ESTALE: deadDisk,
  EBUSY: (path) => `${place(path)} is in use by another program.`,
  EMFILE: () => 'Too many files are open. Close other programs, then try again.',
  ENFILE: () => 'Too many files are open. Close other programs, then try again.',
  ECONNREFUSED: () => 'Nothing answers at that address.',
  ENOTFOUND: () => 'No computer of that name can be found.',
  EAI_AGAIN: () => 'No computer of that name can be found. Check the connection to the internet.',
  EHOSTUNREACH: noWay,
  ENETUNREACH: noWay,
  ETIMEDOUT: () => 'There was no answer in time.',
  ECONNRESET: cutOff,
  EPIPE: cutOff,
};

const DAMAGED_JSON = /\bJSON\b.*\bposition\b|end of JSON input|not valid JSON/;
const OWN_FAULTS = new Set(['TypeError', 'ReferenceError', 'RangeError']);

/**
 * What a person is told of an error: messages that were written for people as they are, and those of the system by what they
 * mean. The log needs the error itself.
 */
export function plainWords(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { message, name } = error;
  // An error that comes from another thread has only its message.
  const [, program, code = ''] = /^(?:spawn (.+) |\w+ )?(E[A-Z_]{3,})\b/.exec(message) ?? [];
  if (Object.hasOwn(TEXTS, code)) return TEXTS[code]!(program ?? / '([^']+)'/.exec(message)?.[1]);
  if (DAMAGED_JSON.test(message)) return 'What was to be read is damaged or incomplete.';
  return OWN_FAULTS.has(name) ? 'Something went wrong in Ondrelle. Settings → Logs tells more.' : message;
}
