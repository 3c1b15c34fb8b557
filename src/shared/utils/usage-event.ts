/** What is told of how the application is used, once somebody agreed: never a text, a sound, a file or a name. */
export type AnalyticsProps = Record<string, string | number | boolean>;

export interface AnalyticsEvent {
  event: string;
  props: AnalyticsProps;
  /** One of the fixed names of the pages. */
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
