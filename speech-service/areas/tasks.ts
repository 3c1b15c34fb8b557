import { goOnDubbing } from '../dubbing/go-on.ts';
import { follow } from '../http/reply.ts';
import { type Call, route } from '../http/route.ts';
import { notFound } from '../refusal.ts';

/** Also one that went with the last run of the service, and goes on now that somebody asks for it. */
export function findJob({ service, params }: Call) {
  const id = params['id'] ?? '';
  const job = service.jobs.find(id) ?? goOnDubbing(service, id);
  if (!job) throw notFound('Task');
  return job;
}

export const tasks = [
  route(
    'GET /tasks/stream/{id}',
    { summary: 'Follow a long task to its end, also again after a lost connection', guests: true },
    (call) => follow(findJob(call)),
  ),
  route('POST /tasks/cancel/{id}', { summary: 'Stop a long task', guests: true }, (call) => {
    const job = call.service.jobs.find(call.params['id'] ?? '');
    if (!job) throw notFound('Task');
    job.cancel();
    return {};
  }),
];
