import { setTimeout as wait } from 'node:timers/promises';
import { USUAL_SCRIPT } from '../control/phone-script.ts';
import type { Message } from '../outside/chat.ts';
import { MODEL_FAULTS } from '../outside/model-faults.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { sayPhrase } from '../texts.ts';

/** Nobody on the phone waits longer. A summary is about the whole call, which slow models read for minutes. */
const PATIENCE_MS = { reply: 30_000, summary: 300_000 };
const ATTEMPTS = 2;
const REST_MS = 500;
/** An agent program that is at other work may be done in a moment. A summary can wait longer than people. */
const BUSY_MS = 6000;

/**
 * What the language model that the person has chosen answers, as `read` understands it: an answer of which it gives nothing
 * is none. `turn` tells a scripted one which comes next.
 */
export async function askModel<Answer>(
  service: Service,
  messages: Message[],
  signal: AbortSignal,
  turn: number | 'summary',
  read: (answer: string) => Answer | undefined,
): Promise<Answer> {
  const isSummary = turn === 'summary';
  const limit = AbortSignal.timeout(isSummary ? PATIENCE_MS.summary : PATIENCE_MS.reply);
  const both = AbortSignal.any([signal, limit]);
  const latest = performance.now() + (isSummary ? PATIENCE_MS.summary : BUSY_MS);
  for (let attempt = 1; ;) {
    const answer = scripted(service, turn) ?? (await service.languageModels.chat(messages, both));
    signal.throwIfAborted();
    const understood = answer.fault === undefined ? read(answer.value) : undefined;
    if (understood !== undefined) return understood;
    const { fault = 'error' } = answer;
    const waits = fault === 'busy' && performance.now() < latest;
    if ((!waits && attempt++ === ATTEMPTS) || limit.aborted) throw new Refusal(409, sayPhrase(MODEL_FAULTS[fault]));
    await wait(REST_MS, undefined, { signal });
  }
}

function scripted({ conditions: { phone }, languageModels }: Service, turn: number | 'summary') {
  if (!phone || languageModels.ready) return undefined;
  const { agentSays, summary } = { ...USUAL_SCRIPT, ...phone };
  return { value: turn === 'summary' ? summary : (agentSays[turn] ?? '[hang up]'), fault: undefined };
}
