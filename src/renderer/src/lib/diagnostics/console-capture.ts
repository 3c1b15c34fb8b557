/** What the window's console has printed of late, for the log viewer and the repair agent. Never written to disk. */
export interface FrontendLogEntry {
  t: number;
  level: (typeof LEVELS)[number];
  msg: string;
}

const LEVELS = ['log', 'info', 'warn', 'error', 'debug'] as const;
const MAX_ENTRIES = 500;
/** Somebody may print a whole file. */
const MAX_CHARS = 10_000;
const BENIGN_WARNINGS = ['IPC custom protocol failed'];

let ring: FrontendLogEntry[] = [];
let installed = false;

function format(value: unknown): string {
  if (value instanceof Error) return `${value.name}: ${value.message}${value.stack ? `\n${value.stack}` : ''}`;
  try {
    if (typeof value === 'object') return JSON.stringify(value);
  } catch {
    // It holds itself, or something without a JSON form.
  }
  return String(value);
}

export function push(level: FrontendLogEntry['level'], args: readonly unknown[]): void {
  const [first] = args;
  if (level === 'warn' && typeof first === 'string' && BENIGN_WARNINGS.some((prefix) => first.startsWith(prefix)))
    return;
  ring.push({ t: Date.now(), level, msg: args.map(format).join(' ').slice(0, MAX_CHARS) });
  if (ring.length > MAX_ENTRIES) ring.shift();
}

export const getFrontendLogs = (): FrontendLogEntry[] => [...ring];

export function clearFrontendLogs(): void {
  ring = [];
}

export function installConsoleCapture(): void {
  if (installed || typeof window === 'undefined') return;
  installed = true;
  for (const level of LEVELS) {
    const print = console[level].bind(console);
    console[level] = (...args: unknown[]) => {
      try {
        push(level, args);
      } catch {
        // An odd value may fail on being read; it is printed all the same.
      }
      print(...args);
    };
  }
  window.addEventListener('error', ({ message, filename, lineno, colno }) =>
    push('error', [`[uncaught] ${message}`, filename ? `at ${filename}:${lineno}:${colno}` : '']),
  );
  window.addEventListener('unhandledrejection', ({ reason }) => push('error', ['[unhandledrejection]', reason]));
}
