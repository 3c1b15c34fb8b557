import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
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
  const { content } = fieldsOf(message);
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

const REFUSALS = new Map<unknown, string>([
  [401, 'AgentAuthenticationError'],
  [403, 'AgentAuthenticationError'],
  [429, 'AgentRateLimitError'],
  [404, 'AgentModelError'],
]);

/** What the agent's own provider has refused. The program may end as if nothing had happened. */
export function providerRefusal(output: string): Error | undefined {
  let name: string | undefined;
  for (const event of eventsFromEnd(output)) {
    const { type, is_api_error_message: isRefusal, error, api_error_status: told } = event;
    if (type !== 'error' && isRefusal !== true) continue;
    const status = fieldsOf(fieldsOf(error)['data'])['statusCode'] ?? told;
    // The first one counts, and they come from the end.
    name = (error === 'account_on_hold' ? 'AgentAuthenticationError' : REFUSALS.get(status)) ?? name;
  }
  return name ? Object.assign(new Error('Agent provider rejected the request'), { name }) : undefined;
}
