/*
 * One call without parameters that answers with the backend's health.
 */
import type { BackendHealth } from '../health.ts';
import { gives, route } from '../route.ts';

export const read = route('GET /health', {
  summary: 'Whether the backend is well',
  guests: true,
  gives: gives<BackendHealth>(),
});
