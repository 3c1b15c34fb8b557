import type { Service } from '../service.ts';
import type { Job } from '../state/jobs.ts';
import { preparedBy, startPreparing } from './prepare.ts';

/** Takes up work on a dub that ended with the service. What was done by then is not done again. */
export function goOnDubbing(service: Service, task: string): Job | undefined {
  const dub = service.dubs.find(preparedBy(task) ?? '');
  return dub && startPreparing(service, dub);
}
