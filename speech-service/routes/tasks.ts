import type { PreparationEvent, SpeechEvent } from '#shared/wire/dub-events.ts';
import * as routes from '#shared/wire/routes/tasks.ts';
import { goOnDubbing } from '../dubbing/go-on.ts';
import { follow } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';

/** Also one that went with the last run of the service, and goes on now that somebody asks for it. */
export function findJob(service: Service, id: string) {
  const job = service.jobs.find<PreparationEvent | SpeechEvent>(id) ?? goOnDubbing(service, id);
  if (!job) throw notFound(say('Task not found'));
  return job;
}

export const tasks = serve(routes, {
  follow: ({ service, params }) => follow(findJob(service, params.id)),

  cancel: ({ service, params }) => {
    const job = service.jobs.find(params.id);
    if (!job) throw notFound(say('Task not found'));
    job.cancel();
    return {};
  },
});
