import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { type AnalyticsEvent, sanitizeProps } from '#shared/utils/usage-event.ts';

/**
 * Usage events, sent only after the user agreed and never with content: an allow-listed record goes to the local
 * backend, which owns the destination. Until the answer is known only failures of the page wait for it, in memory.
 * Nothing here may ever break the feature that reports.
 */
export const ANALYTICS_EXCEPTION_STAGES = [
  'renderer:uncaught',
  'renderer:rejection',
  'renderer:react-boundary',
  'renderer:task',
] as const;
const SAFE_ERROR_CLASSES = new Set([
  'Error',
  'TypeError',
  'RangeError',
  'ReferenceError',
  'SyntaxError',
  'URIError',
  'EvalError',
  'AggregateError',
]);

let sender: ((event: AnalyticsEvent) => Promise<unknown>) | null = null;
let state: 'unresolved' | 'enabled' | 'disabled' = 'unresolved';
/** Failures from before the answer was known: a start that goes wrong is over by then. */
let pendingExceptions: { error_class: string; stage: string }[] = [];
const MAX_PENDING_EXCEPTIONS = 10;
let lastScreen: string | null = null;

/** Whether this build can report at all: before there is a backend to ask, nobody else knows. */
export const analyticsAvailable = (): boolean => outsideAddresses.usageCollector !== null;

export function setAnalyticsSender(next: (event: AnalyticsEvent) => Promise<unknown>): void {
  sender = next;
}

function send(event: string, props: Record<string, unknown>, screen?: string): void {
  if (state !== 'enabled') return;
  try {
    const sent = sender?.({ event, props: sanitizeProps(props), ...(screen === undefined ? {} : { screen }) });
    sent?.catch(() => {});
  } catch {
    // Reporting is never worth a failure of its own.
  }
}

/** Only after the user agreed. */
export function enableAnalytics(): void {
  state = 'enabled';
  for (const exception of pendingExceptions.splice(0)) send('renderer_error', exception);
}

/** The answer is no, or nobody has given one. */
export function disableAnalytics(): void {
  state = 'disabled';
  pendingExceptions = [];
  lastScreen = null;
}

export function capture(event: string, props?: Record<string, unknown>): void {
  if (event !== 'pageview' && event !== 'identify') send(event, props ?? {});
}

/** `screen` is one of the fixed screen names; addresses never leave the page. */
export function capturePageview(screen: string): void {
  if (state !== 'enabled' || screen === lastScreen) return;
  lastScreen = screen;
  send('pageview', {}, screen);
}

/** A failure of the page leaves as a coarse class and a stage, never with its message. */
export function captureException(error: unknown, stage: (typeof ANALYTICS_EXCEPTION_STAGES)[number]): void {
  try {
    if (!ANALYTICS_EXCEPTION_STAGES.includes(stage)) return;
    const name = error instanceof Error ? error.name : '';
    const exception = { error_class: SAFE_ERROR_CLASSES.has(name) ? name : 'Error', stage };
    if (state === 'unresolved') pendingExceptions = [...pendingExceptions, exception].slice(-MAX_PENDING_EXCEPTIONS);
    else send('renderer_error', exception);
  } catch {
    // An odd error object may fail on reading its name.
  }
}
