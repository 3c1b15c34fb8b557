import type { PreparationEvent, SpeechEvent } from '#shared/wire/dub-events.ts';
import type { Service } from '../service.ts';
import type { BegunJob } from '../state/jobs.ts';
import { generatedBy, goOnGenerating } from './generate.ts';
import { preparedBy, startPreparing } from './prepare.ts';

/** Takes up work on a dub that ended with the service. What was done by then is not done again. */
export function goOnDubbing(service: Service, task: string): BegunJob<PreparationEvent | SpeechEvent> | undefined {
  const prepared = service.dubs.find(preparedBy(task) ?? '');
  if (prepared) return startPreparing(service, prepared);
  const generated = generatedBy(task, (id) => service.dubs.find(id));
  return generated && goOnGenerating(service, generated);
}
