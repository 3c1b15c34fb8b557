import { backendLogEvidence, STARTUP_TIMEOUT_ADVICE, type WindowsLoadBlock } from '#shared/utils/backend-output.ts';
import type { LogTail } from './log-tail.ts';
import type { SmartAppControl } from './smart-app-control.ts';

/** Host, page and reports recognise failures by words in these messages: change none of them lightly. */

const MAX_TIMEOUT_MESSAGE = 1200;
const MIN_QUOTED_LINE = 160;

const controlsApps = (state: SmartAppControl) => state === 'on' || state === 'evaluation';

/** A program that the system would not start. `runtimeOwned`: it is ours, not a command of the user's choice. */
export function spawnFailureMessage(
  command: string,
  error: NodeJS.ErrnoException,
  { runtimeOwned, smartAppControl }: { runtimeOwned: boolean; smartAppControl: SmartAppControl },
): string {
  const message = `Could not start ${command}: ${error.message}`;
  if (!['ENOENT', 'UNKNOWN', 'EACCES', 'EPERM'].includes(error.code ?? '')) return message;
  if (!runtimeOwned) return `${message}. Check that the program exists and can be launched, then try again.`;
  if (error.code === 'ENOENT') return `${message}. Install or repair the local runtime, then restart Ondrelle.`;
  if (error.code === 'UNKNOWN' && controlsApps(smartAppControl)) {
    return `${message}. Windows Smart App Control blocked it.`;
  }
  return message;
}

export function loadBlockMessage(
  why: string,
  lastOutput: string,
  block: WindowsLoadBlock,
  smartAppControl: SmartAppControl,
): string {
  let blocker = 'A Windows application control policy blocked it.';
  if (block === 'antivirus') blocker = 'Your antivirus blocked it.';
  else if (block === 'application_control' && controlsApps(smartAppControl)) {
    blocker = 'Windows Smart App Control blocked it.';
  }
  const quote = lastOutput ? ` Last output: ${lastOutput}` : '';
  return `Backend exited (${why}): Windows refused to load one of the engine's files. ${blocker}${quote}`;
}

export interface TimeoutFacts {
  /** A process was started for this attempt. */
  owned: boolean;
  lastOutput?: string | undefined;
  log?: LogTail | undefined;
}

/** Says where a start got stuck, in a message of bounded length. */
export function startupTimeoutMessage(
  port: number,
  budgetMs: number,
  { owned, lastOutput, log }: TimeoutFacts,
): string {
  const base = `Backend did not answer on port ${port} within ${Math.round(budgetMs / 1000)} s (KESTRANE_STARTUP_BUDGET_S).`;
  if (!owned) return `${base} Nothing was spawned for this attempt.`;
  if (lastOutput) return `${base} Last output: ${lastOutput} ${STARTUP_TIMEOUT_ADVICE}`;
  if (!log) return `${base} It printed no output. ${STARTUP_TIMEOUT_ADVICE}`;

  const compose = (tail: string[]) =>
    `${base} ${backendLogEvidence(log.path, tail, log.stale)}\n${STARTUP_TIMEOUT_ADVICE}`;
  let tail = log.tail;
  while (tail.length > 1 && compose(tail).length > MAX_TIMEOUT_MESSAGE) tail = tail.slice(1);
  const message = compose(tail);
  const line = tail[0];
  if (message.length <= MAX_TIMEOUT_MESSAGE || line === undefined) return message;
  const room = Math.max(MIN_QUOTED_LINE, MAX_TIMEOUT_MESSAGE - (message.length - line.length) - 1);
  // Half of a character that takes two units would show as a stray mark.
  return compose([`…${line.slice(-room).replace(/^[\uDC00-\uDFFF]/, '')}`]);
}
