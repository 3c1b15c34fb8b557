/*
 * Looks up a job by its id through findJob and passes on only its id and its ended state.
 */
import * as routes from '#shared/wire/routes/jobs.ts';
import { serve } from '../http/serve.ts';
import { findJob } from './tasks.ts';

export const jobs = serve(routes, {
  read: ({ service, params }) => {
    const { id, ended } = findJob(service, params.id);
    return { id, ended };
  },
});
