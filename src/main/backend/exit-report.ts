/*
 * Turns the end of a backend process into a stage and a message, with the most specific cause
 * tried first. Trouble with the port goes before a refused library load, that before a startup
 * step that failed, and what remains is told by its last output. The test for a damaged
 * environment excludes the first two causes in the same way. Nothing is kept between calls, so the
 * caller must read the Smart App Control state beforehand.
 */
import { backendStartupFailure, isBrokenEnvironmentOutput, windowsLoadBlock } from '#shared/utils/backend-output.ts';
import type { BackendStage } from '#shared/wire/backend.ts';
import { loadBlockMessage } from './messages.ts';
import type { SmartAppControl } from './smart-app-control.ts';

const PORT_IN_USE_EXIT = 78;
const BIND_ERROR = /\[Errno (-?\d+)\] error while attempting to bind on address/;
/**
 * The "address in use" numbers of macOS, Linux and Windows, in this order.
 */
const IN_USE = new Set([48, 98, 10_048]);
const ACCESS_DENIED = new Set([13, 10_013]);

const STDERR_LINES = 20;
const STDERR_LINE_LENGTH = 300;
/**
 * Needed beside the two limits above: 20 lines of 300 characters make 6019 with their line breaks,
 * of which the last 3000 stay.
 */
const STDERR_LENGTH = 3000;

export interface ProcessExit {
  code: number | null;
  signal: string | null;
  port: number;
  /** Both streams, and the error stream alone. */
  output: readonly string[];
  errors: readonly string[];
  /** One line that names a native fault, when there was one. */
  faultSummary: string;
  smartAppControl: SmartAppControl;
  platform: NodeJS.Platform;
}

/** What the unexpected end of the backend's process means, in words for a person. */
export function exitReport(exit: ProcessExit): { stage: BackendStage; message: string; managed?: true } {
  const port = portTrouble(exit);
  if (port) return { stage: 'port_in_use', message: port };

  const why = exit.signal === null ? `exit code ${exit.code}` : `signal ${exit.signal}`;
  // The fault summary is an empty string when there is none, hence || and not ??, which would keep
  // it.
  const lastLine = exit.faultSummary || exit.output.at(-1) || '';
  const crashed = (message: string) => ({ stage: 'crashed' as const, managed: true as const, message });

  const block = loadBlock(exit);
  if (block) return crashed(loadBlockMessage(why, lastLine, block, exit.smartAppControl));

  const verdict = backendStartupFailure(exit.errors);
  if (verdict) return crashed(`Backend failed to start during '${verdict.step}' (${why}): ${verdict.reason}`);
  const quote = lastLine ? ` Last output: ${lastLine}` : '';
  return crashed(`Backend exited unexpectedly (${why}).${quote}${stderrTail(exit.errors)}`);
}

/** The backend's own packages are damaged, and nothing else explains its end. */
export const diedOfItsEnvironment = (exit: ProcessExit): boolean =>
  !portTrouble(exit) && !loadBlock(exit) && isBrokenEnvironmentOutput(exit.errors);

const loadBlock = (exit: ProcessExit) => windowsLoadBlock(exit.errors) ?? unnamedLoadBlock(exit);

function portTrouble({ code, port, output }: ProcessExit): string | undefined {
  // Without a match this is NaN, which is in neither set, so only the exit code can still speak
  // for a port in use. "[Errno 10048] error while attempting to bind on address" gives 10048 and
  // the first message.
  const error = Number(BIND_ERROR.exec(output.join('\n'))?.[1]);
  if (code === PORT_IN_USE_EXIT || IN_USE.has(error)) {
    return `Port ${port} is already in use by another process. Stop it or set KESTRANE_PORT.`;
  }
  if (!ACCESS_DENIED.has(error)) return undefined;
  return (
    `Windows or another program refused access to port ${port}. It is often in a reserved port range (Hyper-V, WSL, ` +
    'Docker) - run "netsh interface ipv4 show excludedportrange protocol=tcp" to check - or held exclusively. ' +
    'Set KESTRANE_PORT to a free port and restart.'
  );
}

/** Windows in some languages only says that loading failed; then its policy tells whether it was refused. */
export function loadFailedWithoutReason(errors: readonly string[]): boolean {
  // An older load failure, more than 20 lines before the end, doesn't count. The text is lowered
  // because the phrases below are in lower case.
  const text = errors.slice(-STDERR_LINES).join('\n').toLowerCase();
  return (
    text.includes('dll load failed') &&
    !text.includes('the specified module could not be found') &&
    !text.includes('could not find module')
  );
}

/**
 * A state of 'unknown' gives undefined here, and the exit goes on to the more general
 * explanations.
 */
const unnamedLoadBlock = ({ platform, errors, smartAppControl }: ProcessExit) =>
  platform === 'win32' &&
  loadFailedWithoutReason(errors) &&
  (smartAppControl === 'on' || smartAppControl === 'evaluation')
    ? ('application_control' as const)
    : undefined;

function stderrTail(errors: readonly string[]): string {
  const lines = errors
    .slice(-STDERR_LINES)
    .map((line) => line.trimEnd().slice(0, STDERR_LINE_LENGTH))
    .filter(Boolean);
  // A single line gets no tail of its own. The cut is made from the front, so the newest lines
  // survive.
  return lines.length < 2 ? '' : `\nLast stderr:\n${lines.join('\n').slice(-STDERR_LENGTH)}`;
}
