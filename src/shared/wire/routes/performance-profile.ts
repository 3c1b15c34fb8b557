/*
 * Reads and sets the choice between speed and quality; both calls answer with the same type.
 */
import { oneOf, optional } from '../fields.ts';
import { modelFamilies } from '../models.ts';
import { performanceTiers, type PerformanceProfileState } from '../performance.ts';
import { gives, route } from '../route.ts';

export const state = route('GET /api/settings/performance-profile', {
  summary: 'The choice between speed and quality',
  guests: true,
  gives: gives<PerformanceProfileState>(),
});

/**
 * `auto` is added here to the tiers of the shared list. Without `family` the choice is for
 * everything.
 */
export const choose = route('PUT /api/settings/performance-profile', {
  summary: 'Choose between speed and quality, for everything or for one family',
  json: { tier: oneOf('auto', ...performanceTiers), family: optional(oneOf(...modelFamilies)) },
  gives: gives<PerformanceProfileState>(),
});
