import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import { readRefusal } from '../provider-refusal.ts';
import { parseJson, recordsFromEnd } from './json-records.ts';

interface Translated {
  id: string;
  text: string;
}

const FIELD = 'translations';

/** The newest complete set of translations in an agent's output, in the order in which they were asked for. */
export function findTranslations(output: string, ids: readonly string[]): Translated[] {
  for (const record of candidates(output)) {
    const texts = completeSet(record, ids);
    if (texts) return ids.map((id) => ({ id, text: texts.get(id)! }));
  }
  throw new Error('The agent did not return a complete translation');
}

function* candidates(output: string): Generator<Record<string, unknown>> {
  for (const event of eventsFromEnd(output)) {
    for (const text of textsOf(event)) yield* recordsFromEnd(text, FIELD);
    yield event;
  }
  yield* recordsFromEnd(output, FIELD);
}

/** The lines that are JSON objects, as some agents tell of everything that they do. */
function* eventsFromEnd(output: string): Generator<Record<string, unknown>> {
  for (let end = output.length; end > 0;) {
    const start = output.lastIndexOf('\n', end - 1) + 1;
    const event = output[start] === '{' ? parseJson(output.slice(start, end)) : undefined;
    if (isRecord(event)) yield event;
    end = start - 1;
  }
}

/** What an agent says in an event, the most telling place first. */
function textsOf({ part, message, assistantMessageEvent, delta, text, result }: Record<string, unknown>): string[] {
  const { role, content } = fieldsOf(message);
  // Some programs repeat what they were asked.
  if (role === 'user') return [];
  const blocks = Array.isArray(content) ? content.map((block) => fieldsOf(block)['text']).toReversed() : [content];
  const said = [fieldsOf(part)['text'], ...blocks, fieldsOf(assistantMessageEvent)['delta'], delta, text, result];
  return said.filter((words) => typeof words === 'string');
}

function completeSet({ [FIELD]: rows }: Record<string, unknown>, ids: readonly string[]) {
  if (!Array.isArray(rows) || rows.length !== ids.length) return undefined;
  const texts = new Map<unknown, string>();
  for (const row of rows) {
    const { id, text } = fieldsOf(row);
    if (typeof text === 'string' && text.trim()) texts.set(id, text.trim());
  }
  return ids.every((id) => texts.has(id)) ? texts : undefined;
}

/** What the agent's own provider has refused. The program may end as if nothing had happened. */
export function providerRefusal(output: string): Error | undefined {
  let first: Error | undefined;
  // They come from the end.
  for (const event of eventsFromEnd(output)) first = readRefusal(event) ?? first;
  return first;
}
