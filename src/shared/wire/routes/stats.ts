/*
 * Declares one request without parameters for the counted usage.
 */
import { gives, route } from '../route.ts';
import type { UsageSummary } from '../usage.ts';

export const usage = route('GET /stats/usage', {
  summary: 'What somebody has made here, counted',
  gives: gives<UsageSummary>(),
});
