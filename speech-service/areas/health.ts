/*
 * Answers a health check with fixed values, except for unattended_work, which is true while at
 * least one film of the batch is active.
 */
import type { BackendHealth } from '#shared/wire/health.ts';
import { isActive } from '../batch/films.ts';
import { route } from '../http/route.ts';
import { VERSION } from '../version.ts';

export const health = [
  route('GET /health', { summary: 'Whether the backend is well', guests: true }, ({ service }): BackendHealth => ({
    status: 'ok',
    version: VERSION,
    device: 'cpu',
    unattended_work: service.batch.list.some(isActive),
  })),
];
