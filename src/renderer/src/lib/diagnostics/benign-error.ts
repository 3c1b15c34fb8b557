const BENIGN_MESSAGE = [/AbortError/i, /ResizeObserver loop/i, /Loading chunk \d+ failed/i, /Script error\.?$/i];
const EXTENSION_URL = /\b(?:chrome|moz|safari-web|safari|ms-browser)-extension:\/\//i;
const STACK_FRAME = /^\s*at |[\w$]@[a-z-]+:\/\//i;

const stackOf = (error: unknown): string => {
  const stack: unknown = (error as { stack?: unknown } | null | undefined)?.stack;
  return typeof stack === 'string' ? stack : '';
};

/** The browser's own performance monitor injects a script that reads an entry which is gone. */
const isMonitorFault = (message: string, error: unknown, filename: string) =>
  !filename &&
  /^Cannot read properties of undefined \(reading ['"]startTime['"]\)$/.test(message) &&
  /reportAllChanges\b[^\n]*<anonymous>:2:/.test(stackOf(error));

/** Where a fault comes from: its file, or else the innermost place of its stack. */
function originOf(error: unknown, filename: string): string {
  if (filename) return filename;
  const frame = stackOf(error)
    .split('\n')
    .find((line) => STACK_FRAME.test(line));
  return /[a-z-]+:\/\/[^\s)]*/i.exec(frame ?? '')?.[0] ?? '';
}

/** Faults of the browser or its extensions, and cancelled work: nothing to show, count or mend. */
export const isBenignWindowError = (message: string | null | undefined, error: unknown, filename = ''): boolean =>
  (error as { name?: unknown } | null | undefined)?.name === 'AbortError' ||
  !message ||
  isMonitorFault(message, error, filename) ||
  BENIGN_MESSAGE.some((pattern) => pattern.test(message)) ||
  EXTENSION_URL.test(originOf(error, filename));
