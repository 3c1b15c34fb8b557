import { canCallWith } from '#shared/utils/calling-voice.ts';
import type { CallReadinessId, CallReadinessItem } from '#shared/wire/calls.ts';
import { dictating } from '../engines/availability.ts';
import { MODEL_FAULTS } from '../outside/model-faults.ts';
import type { Service } from '../service.ts';
import { canListen } from '../studio/listener.ts';
import { say, sayPhrase } from '../texts.ts';
import { callSettings } from './call-settings.ts';

/** The agent acts on what it hears: a rough draft of that won't do. */
function understandsPeople(service: Service) {
  const ears = dictating(service);
  return canListen(service, ears) && !ears.rough;
}

/** What the agent needs to talk with anybody. */
export function agentReadiness(service: Service): CallReadinessItem[] {
  const { languageModels, voices, conditions } = service;
  return [
    item('llm', languageModels.ready || conditions.phone !== undefined, say('No language model is connected')),
    item(
      'asr',
      understandsPeople(service),
      say('Nothing here understands people on the phone: that needs a speech model or a transcription server'),
    ),
    item('voice', voices.list.some(canCallWith), say('No voice is designed, or verified as your own')),
  ];
}

/** Whether whoever calls talks with the agent. Otherwise they hear the greeting. */
export const agentAnswers = (service: Service): boolean =>
  callSettings(service).inbound_mode === 'agent' && agentReadiness(service).every(({ ok }) => ok);

/** All that phoning somebody needs, in the order in which it is set up. */
export function callReadiness(service: Service): CallReadinessItem[] {
  const { conditions, calls } = service;
  const line = calls.lineFor(service);
  const lacks = new Map(line.lacks().map(({ id, detail }) => [id, detail]));
  const hasNumber = callSettings(service).from_number !== '' || line === calls.scripted;
  const items = [
    ...(['credentials', 'tunnel'] as const).map((id) => item(id, !lacks.has(id), lacks.get(id) ?? '')),
    item('number', hasNumber, say('No number to call from is chosen')),
    ...agentReadiness(service),
  ];
  const missing = conditions.phone?.lacks ?? [];
  return items.map((one) => (missing.includes(one.id) ? item(one.id, false, 'Missing for a test') : one));
}

/** The same for people, who also see that the language model has failed last. The next call may find it well again. */
export async function reviewReadiness(service: Service): Promise<CallReadinessItem[]> {
  await service.languageModels.review();
  const { trouble } = service.languageModels;
  return callReadiness(service).map((one) =>
    one.id === 'llm' && one.ok && trouble ? item('llm', false, sayPhrase(MODEL_FAULTS[trouble])) : one,
  );
}

const item = (id: CallReadinessId, ok: boolean, detail: string): CallReadinessItem =>
  ok ? { id, ok } : { id, ok, detail };
