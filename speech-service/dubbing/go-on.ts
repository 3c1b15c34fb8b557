import type { Service } from '../service.ts';
import type { Job } from '../state/jobs.ts';
import { generatedBy, goOnGenerating } from './generate.ts';
import { preparedBy, startPreparing } from './prepare.ts';

/** Takes up work on a dub that ended with the service. What was done by then is not done again. */
export function goOnDubbing(service: Service, task: string): Job | undefined {
  const prepared = service.dubs.find(preparedBy(task) ?? '');
  if (prepared) return startPreparing(service, prepared);
  const generated = generatedBy(task, (id) => service.dubs.find(id));
  return generated && goOnGenerating(service, generated);
}
