import * as v from 'valibot';
import { recordsFromEnd } from '#shared/utils/json-records.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import { recordIn } from '#shared/utils/parse-record.ts';
import { readAs, readSound, soundList } from '#shared/utils/stored.ts';
import { type AgentEvent, agentEvent } from '../agent-event.ts';
import { readRefusal } from '../provider-refusal.ts';

const translated = v.object({ id: v.string(), text: v.pipe(v.string(), v.trim(), v.nonEmpty()) });
type Translated = v.InferOutput<typeof translated>;

const FIELD = 'translations';
const translations = v.object({ [FIELD]: soundList(translated) });

/** The newest complete set of translations in an agent's output, in the order in which they were asked for. */
export function findTranslations(output: string, ids: readonly string[]): Translated[] {
  for (const record of candidates(output)) {
    const texts = completeSet(record, ids);
    if (texts) return ids.map((id) => ({ id, text: texts.get(id)! }));
  }
  throw new KnownFailure('The agent did not return a complete translation', { kind: 'agent_incomplete' });
}

function* candidates(output: string): Generator<Record<string, unknown>> {
  for (const event of eventsFromEnd(output)) {
    for (const text of textsOf(readSound(agentEvent, event))) yield* recordsFromEnd(text, FIELD);
    yield event;
  }
  yield* recordsFromEnd(output, FIELD);
}

/** The lines that are JSON objects, as some agents tell of everything that they do. */
function* eventsFromEnd(output: string): Generator<Record<string, unknown>> {
  for (let end = output.length; end > 0;) {
    const start = output.lastIndexOf('\n', end - 1) + 1;
    const event = output[start] === '{' ? recordIn(output.slice(start, end)) : undefined;
    if (event) yield event;
    end = start - 1;
  }
}

/** What an agent says in an event, the most telling place first. */
function textsOf({ part, message, assistantMessageEvent, delta, text, result }: AgentEvent): string[] {
  // Some programs repeat what they were asked.
  if (message.role === 'user') return [];
  const blocks = message.content.map((block) => block.text).toReversed();
  const said = [part.text, ...blocks, assistantMessageEvent.delta, delta, text, result];
  return said.filter((words) => words !== undefined);
}

function completeSet(record: Record<string, unknown>, ids: readonly string[]) {
  const rows = readAs(translations, record)?.[FIELD];
  if (rows?.length !== ids.length) return undefined;
  const texts = new Map(rows.map(({ id, text }) => [id, text]));
  return ids.every((id) => texts.has(id)) ? texts : undefined;
}

/** What the agent's own provider has refused. The program may end as if nothing had happened. */
export function providerRefusal(output: string): Error | undefined {
  let first: Error | undefined;
  // They come from the end.
  for (const event of eventsFromEnd(output)) first = readRefusal(readSound(agentEvent, event)) ?? first;
  return first;
}
