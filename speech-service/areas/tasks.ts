import { follow } from '../http/reply.ts';
import { type Call, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';

export function findJob({ service, params }: Call) {
  const job = service.jobs.find(params['id'] ?? '');
  if (!job) throw notFound('Task');
  return job;
}

export const tasks = [
  route('GET /tasks/stream/{id}', 'Follow a long task to its end, also again after a lost connection', (call) =>
    follow(findJob(call)),
  ),
  route('POST /tasks/cancel/{id}', 'Stop a long task', (call) => {
    findJob(call).cancel();
    return {};
  }),
];
