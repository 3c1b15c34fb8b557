/**
 * Judges failures of updates by the name, code, status and messages along an error's chain of
 * causes. One verdict tells withRetry whether another try makes sense, the other whether a
 * download failed in checking or in loading.
 */
const TRANSIENT_NETWORK_CODES = ['ETIMEDOUT', 'ECONNRESET', 'ENETUNREACH', 'EAI_AGAIN', 'ENOTFOUND'];
/** A message that names the status of a busy or broken server. */
const TRANSIENT_STATUS = /(?:^|\s)(?:HttpError:\s*)?(?:429|5\d\d)\b|\((?:429|5\d\d)\)/;
const VERIFY_FAILURE = /sha-?(?:512|256)|checksum|signature|not signed|signed by|code ?sign|verif|integrity/i;
const LONGEST_CHAIN = 4;

interface Failure {
  name?: unknown;
  message?: unknown;
  code?: unknown;
  statusCode?: unknown;
  cause?: unknown;
}

function* chain(error: unknown): Generator<Failure> {
  let one = error;
  // The limit also ends a chain whose cause leads back to itself; the error and up to three causes
  // are seen.
  for (let length = 0; length < LONGEST_CHAIN && typeof one === 'object' && one !== null; length++) {
    yield one as Failure;
    one = (one as Failure).cause;
  }
}

/** Whether the same request may work in a moment. */
export function isTransientUpdateError(error: unknown): boolean {
  for (const { name, message, code, statusCode } of chain(error)) {
    // A missing status becomes NaN, which fails each comparison below.
    const status = Number(statusCode);
    const text = typeof message === 'string' ? message : '';
    if (name === 'TimeoutError' || status === 429 || (status >= 500 && status <= 599)) return true;
    if (TRANSIENT_NETWORK_CODES.includes(String(code)) || TRANSIENT_STATUS.test(text)) return true;
    if (TRANSIENT_NETWORK_CODES.some((known) => text.includes(known))) return true;
  }
  return false;
}

export const messageOf = (error: unknown): string => (error instanceof Error && error.message) || String(error);

export function classifyDownloadError(error: unknown): 'verify' | 'download' {
  // Joined, so that "sha512 mismatch" in a cause still gives 'verify' under a general message.
  const text = [...chain(error)].map(({ message }) => (typeof message === 'string' ? message : '')).join(' ');
  return VERIFY_FAILURE.test(text) ? 'verify' : 'download';
}
