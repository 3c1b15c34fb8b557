import { setTimeout as wait } from 'node:timers/promises';
import { USUAL_SCRIPT } from '../control/phone-script.ts';
import type { Message } from '../outside/chat.ts';
import { MODEL_FAULTS } from '../outside/model-faults.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { sayPhrase } from '../texts.ts';

/** Nobody on the phone waits longer. */
const PATIENCE_MS = 30_000;
const ATTEMPTS = 2;
const REST_MS = 500;

/** The answer of the language model that the person has chosen. `turn` tells a scripted one which comes next. */
export async function askModel(
  service: Service,
  messages: Message[],
  signal: AbortSignal,
  turn: number | 'summary',
): Promise<string> {
  const { phone } = service.conditions;
  if (phone && !service.languageModels.ready) {
    const { agentSays, summary } = { ...USUAL_SCRIPT, ...phone };
    return turn === 'summary' ? summary : (agentSays[turn] ?? '[hang up]');
  }
  const limit = AbortSignal.timeout(PATIENCE_MS);
  const both = AbortSignal.any([signal, limit]);
  for (let attempt = 1; ; attempt++) {
    const answer = await service.languageModels.chat(messages, both).catch(() => ({ fault: 'timeout' }) as const);
    signal.throwIfAborted();
    if (answer.fault === undefined) return answer.value;
    if (attempt === ATTEMPTS || limit.aborted) throw new Refusal(409, sayPhrase(MODEL_FAULTS[answer.fault]));
    await wait(REST_MS, undefined, { signal });
  }
}
