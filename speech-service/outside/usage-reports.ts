import { sanitizeProps } from '#shared/utils/usage-event.ts';
import type { AnalyticsConsent } from '#shared/wire/analytics-consent.ts';
import type { BodyOf } from '#shared/wire/route.ts';
import type { report } from '#shared/wire/routes/usage-reports.ts';
import type { Service } from '../service.ts';
import { ask } from './http-client.ts';

const TRUE_WORDS = ['1', 'true', 'yes', 'on'];

/** Where reports go; nowhere without an address, or when whoever runs the service has ruled them out. */
function collector(): string | undefined {
  const ruledOut = TRUE_WORDS.includes(process.env['KESTRANE_ANALYTICS_DISABLED']?.trim().toLowerCase() ?? '');
  return ruledOut ? undefined : process.env['KESTRANE_ANALYTICS_URL']?.trim() || undefined;
}

/** Fixed names, so that nothing that somebody has written can pass for one. */
const NAME = /^[a-z:/_-]{1,60}$/;

export function describeUsageReports({ preferences }: Pick<Service, 'preferences'>): AnalyticsConsent {
  const answer = preferences.choices.usage_reports;
  return { available: collector() !== undefined, opted_in: answer === true, prompted: answer !== undefined };
}

/** Passes an event on, if somebody has agreed to that. Nobody waits for it, and none comes a second time. */
export function reportUsage(service: Service, { event, props, screen }: BodyOf<typeof report>): void {
  const address = collector();
  if (!address || !describeUsageReports(service).opted_in) return;
  if (![event, screen ?? event].every((name) => NAME.test(name))) return;
  const body = JSON.stringify({ event, props: sanitizeProps(props), ...(screen && { screen }) });
  ask(address, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body,
    proxyFor: service.environment.proxyFor,
  }).then(
    (answer) => answer.resume(),
    () => {},
  );
}
