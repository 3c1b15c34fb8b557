/**
 * Usage events, sent only after the user agreed and never with content: an allow-listed record goes to the local
 * backend, which owns the destination. Nothing here may ever break the feature that reports.
 */
export type AnalyticsProps = Record<string, string | number | boolean>;

export interface AnalyticsEvent {
  event: string;
  props: AnalyticsProps;
  screen?: string;
}

const ALLOWED_PROPS = new Set([
  'feature',
  'action',
  'outcome',
  'engine_id',
  'language',
  'mode',
  'kind',
  'source',
  'input_type',
  'effect_preset',
  'error_type',
  'duration_seconds',
  'gen_time_seconds',
  'text_length',
  'has_profile',
  'stream',
  'app_version',
  'platform',
  'from_version',
  'to_version',
  'exit_kind',
  'uptime_bucket',
  'error_class',
  'stage',
  'install_channel',
]);
const MAX_STR_LEN = 64;
const MAX_PENDING_EXCEPTIONS = 10;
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
let lastScreen: string | null = null;
let pending: AnalyticsProps[] = [];

/** The page never rules analytics out by itself: the backend's answer to the question of consent decides. */
export const analyticsAvailable = (): boolean => true;

export function setAnalyticsSender(next: (event: AnalyticsEvent) => Promise<unknown>): void {
  sender = next;
}

export function sanitizeProps(props: Record<string, unknown> = {}): AnalyticsProps {
  const clean: AnalyticsProps = {};
  for (const [key, value] of Object.entries(props)) {
    if (!ALLOWED_PROPS.has(key)) continue;
    if (key === 'engine_id' && !(typeof value === 'string' && /^[a-z0-9][a-z0-9_.-]{0,39}$/.test(value))) continue;
    if (typeof value === 'string' ? value.length <= MAX_STR_LEN : typeof value === 'boolean' || Number.isFinite(value))
      clean[key] = value as string | number | boolean;
  }
  return clean;
}

function send(event: string, props: Record<string, unknown>, screen?: string): void {
  try {
    const sent = sender?.({ event, props: sanitizeProps(props), ...(screen === undefined ? {} : { screen }) });
    sent?.catch(() => {});
  } catch {
    // Reporting is never worth a failure of its own.
  }
}

/** Only after the user agreed. Sends what failed while that was still unknown. */
export async function enableAnalytics(): Promise<void> {
  if (state === 'enabled') return;
  state = 'enabled';
  for (const props of pending.splice(0)) send('renderer_error', props);
}

export function disableAnalytics(): void {
  state = 'disabled';
  pending = [];
  lastScreen = null;
}

export function capture(event: string, props?: Record<string, unknown>): void {
  if (state === 'enabled' && event !== 'pageview' && event !== 'identify') send(event, props ?? {});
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
    if (state === 'disabled' || !ANALYTICS_EXCEPTION_STAGES.includes(stage)) return;
    const name = error instanceof Error ? error.name : '';
    const props = { error_class: SAFE_ERROR_CLASSES.has(name) ? name : 'Error', stage };
    if (state === 'enabled') send('renderer_error', props);
    else pending = [...pending, props].slice(-MAX_PENDING_EXCEPTIONS);
  } catch {
    // An odd error object may fail on reading its name.
  }
}
