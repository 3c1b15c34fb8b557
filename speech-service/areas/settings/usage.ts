/*
 * Keeps the answer to whether usage may be reported, and passes events on. Reading and changing
 * both answer with describeUsageReports; the event route leaves it to reportUsage what becomes of
 * an event.
 */
import { flag, optional, record, text } from '../../http/fields.ts';
import { jsonRoute, route } from '../../http/route.ts';
import { describeUsageReports, reportUsage } from '../../outside/usage-reports.ts';
import type { AnalyticsProps } from '#shared/utils/usage-event.ts';

export const usageSettings = [
  route('GET /api/settings/analytics', 'Whether usage may be reported, and whether somebody was asked', ({ service }) =>
    describeUsageReports(service),
  ),
  jsonRoute(
    'PUT /api/settings/analytics',
    'Keep the answer to whether usage may be reported',
    { enabled: flag },
    async ({ service }, { enabled }) => {
      await service.preferences.change({ usage_reports: enabled });
      return describeUsageReports(service);
    },
  ),
  jsonRoute(
    'POST /api/settings/analytics/event',
    'Report an event, if somebody has agreed to that',
    { event: text, props: optional(record), screen: optional(text) },
    ({ service }, { event, props = {}, screen }) => {
      // An absent or empty screen adds no key at all, and absent props become an empty object.
      reportUsage(service, { event, props: props as AnalyticsProps, ...(screen && { screen }) });
      return {};
    },
  ),
];
