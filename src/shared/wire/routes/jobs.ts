/*
 * Tells the state of one long task by its `{id}`.
 */
import { gives, route } from '../route.ts';
import type { TaskState } from '../tasks.ts';

export const read = route('GET /jobs/{id}', {
  summary: 'Whether a long task is known, and whether it has ended',
  guests: true,
  gives: gives<TaskState>(),
});
