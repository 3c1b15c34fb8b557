/*
 * Finds a long task through findJob and passes on nothing but its id and whether it has ended.
 */
import { route } from '../http/route.ts';
import { findJob } from './tasks.ts';

export const jobs = [
  route(
    'GET /jobs/{id}',
    { summary: 'Whether a long task is known, and whether it has ended', guests: true },
    (call) => {
      const { id, ended } = findJob(call);
      return { id, ended };
    },
  ),
];
