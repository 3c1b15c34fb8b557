/*
 * Reads and keeps the user's answer about usage reports, and takes the events themselves. The
 * answer comes first, since an event is reported on condition of it.
 */
import type { AnalyticsConsent } from '../analytics-consent.ts';
import { flag, optional, record, text } from '../fields.ts';
import { gives, route } from '../route.ts';

export const consent = route('GET /api/settings/analytics', {
  summary: 'Whether usage may be reported, and whether somebody was asked',
  gives: gives<AnalyticsConsent>(),
});

/**
 * The switch is required, so an empty body can't pass for a yes or a no.
 */
export const answer = route('PUT /api/settings/analytics', {
  summary: 'Keep the answer to whether usage may be reported',
  json: { enabled: flag },
  gives: gives<AnalyticsConsent>(),
});

export const report = route('POST /api/settings/analytics/event', {
  summary: 'Report an event, if somebody has agreed to that',
  json: { event: text, props: optional(record), screen: optional(text) },
  gives: gives<object>(),
});
