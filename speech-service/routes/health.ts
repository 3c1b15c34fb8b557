/*
 * Answers that the service is up, with its version, and whether at least one film in the batch is
 * still active.
 */
import * as routes from '#shared/wire/routes/health.ts';
import { isActive } from '../batch/films.ts';
import { serve } from '../http/serve.ts';
import { VERSION } from '../version.ts';

export const health = serve(routes, {
  read: ({ service }) => ({
    status: 'ok',
    version: VERSION,
    device: 'cpu',
    unattended_work: service.batch.list.some(isActive),
  }),
});
