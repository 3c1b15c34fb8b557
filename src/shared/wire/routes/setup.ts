/*
 * Answers three questions before the first use: what is there, whether the machine will do, and
 * which models to start with. None takes a parameter, and the status alone is marked for guests.
 */
import type { PreflightReport } from '../machine.ts';
import type { ModelRecommendations, SetupStatus } from '../models.ts';
import { gives, route } from '../route.ts';

export const status = route('GET /setup/status', {
  summary: 'Whether everything needed is there',
  guests: true,
  gives: gives<SetupStatus>(),
});

export const preflight = route('GET /setup/preflight', {
  summary: 'Whether the machine is fit',
  gives: gives<PreflightReport>(),
});

export const recommendations = route('GET /setup/recommendations', {
  summary: 'The models to begin with',
  gives: gives<ModelRecommendations>(),
});
