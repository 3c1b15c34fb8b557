import { tr } from '#page/i18n/index.ts';
import { scrubText } from '#shared/utils/scrub.ts';
import type { ANALYTICS_EXCEPTION_STAGES } from '../analytics.ts';
import { tellRepairAgent } from '../repair-request.ts';
import { toast } from '../toast.ts';
import { isBenignWindowError } from './benign-error.ts';
import { isOwnerAwayError } from './module-load-error.ts';
import { untrustedText } from './untrusted-text.ts';

type Stage = (typeof ANALYTICS_EXCEPTION_STAGES)[number];

interface EarlyFault {
  kind: 'error' | 'rejection';
  message: string;
  error: unknown;
  filename: string;
}

declare global {
  interface Window {
    /** Filled by the small script that runs before the application's modules. */
    __ondrelleEarlyFaults?: EarlyFault[];
    __ondrelleStopEarlyErrorCapture?: () => void;
  }
}

const THROTTLE_MS = 30_000;
const KEY_CHARS = 200;

/** When each fault was last sent, by the beginning of its message. */
const sent = new Map<string, number>();
let installed = false;

const messageOf = (reason: unknown): string => {
  const message: unknown = (reason as { message?: unknown } | null | undefined)?.message;
  return typeof message === 'string' ? message : String(reason);
};

/** Prints a fault, and sends its class to the analytics. False when the same was sent a moment ago. */
function record(message: string, error: unknown, stage: Stage): boolean {
  console.error('[Ondrelle UI]', message, error);
  const key = message.slice(0, KEY_CHARS);
  const now = Date.now();
  if (now - (sent.get(key) ?? -Infinity) < THROTTLE_MS) return false;
  sent.set(key, now);
  // Most starts have no fault to tell of.
  import('../analytics.ts').then(
    ({ captureException }) => captureException(error, stage),
    () => {},
  );
  return true;
}

/**
 * Reports a fault that nothing has caught, to the repair agent too. When there is none, or when it knows already, a
 * notice tells of it: whoever presses a button again has to see that it failed again.
 */
function repair(message: string, error: unknown, filename: string, stage: Stage): void {
  if (isBenignWindowError(message, error, filename)) return;
  const isNew = record(message, error, stage);

  const detail = error instanceof Error ? error.stack || error.message : messageOf(error ?? message);
  const lines = [`Route: ${location.hash || '/'}`, message, detail || message];
  const report = `UNCAUGHT_RENDERER_ERROR\n${untrustedText('Error report', lines.join('\n'))}`;
  if (isOwnerAwayError(message)) toast.error(tr('network.pin_away'), { id: 'fault' });
  else if (!isNew || !tellRepairAgent(report))
    toast.error(tr('common.error'), { id: 'fault', description: scrubText(messageOf(error ?? message)) });
}

/** Reports what a boundary has caught. `shown`: what stands in the failed part's place says so itself. */
export function reportFailedPart(error: unknown, shown: boolean): void {
  if (shown) record(messageOf(error), error, 'renderer:react-boundary');
  else repair(messageOf(error), error, '', 'renderer:react-boundary');
}

/** The last line of defence: what escapes every component is reported once instead of failing in silence. */
export function installGlobalErrorRecovery(): void {
  if (installed || typeof window === 'undefined') return;
  installed = true;
  const early = window.__ondrelleEarlyFaults?.splice(0) ?? [];
  window.__ondrelleStopEarlyErrorCapture?.();
  delete window.__ondrelleEarlyFaults;

  window.addEventListener('error', (event) => {
    const { error, filename } = event;
    const message = messageOf(error ?? '') || event.message;
    if (isBenignWindowError(message, error, filename)) return;
    event.preventDefault();
    repair(message, error, filename, 'renderer:uncaught');
  });
  window.addEventListener('unhandledrejection', (event) => {
    const message = messageOf(event.reason);
    if (isBenignWindowError(message, event.reason)) return;
    event.preventDefault();
    repair(message, event.reason, '', 'renderer:rejection');
  });
  for (const { kind, message, error, filename } of early)
    repair(message, error, filename, kind === 'rejection' ? 'renderer:rejection' : 'renderer:uncaught');
}

/**
 * For work that an event starts and nobody waits for. The label is a short English name of the action; it heads the
 * report when the work fails.
 */
export function runRendererTask(label: string, task: () => unknown): void {
  const fail = (error: unknown) => repair(label, error, '', 'renderer:task');
  try {
    Promise.resolve(task()).catch(fail);
  } catch (error) {
    fail(error);
  }
}
