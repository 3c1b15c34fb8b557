import { agentIds, type AgentId } from '#shared/wire/agents.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';

export interface CompletionRequest {
  agent: AgentId;
  model: string;
  messages: { role: string; content: string }[];
  timeoutMs: number;
}

/** It becomes an argument of the program. */
const MODEL = /^(?:[A-Za-z0-9][\w./:@+-]{0,199})?$/;
const ROLES = ['system', 'user', 'assistant'];
const isWhole = (value: unknown): value is number => typeof value === 'number' && value >= 1000 && value <= 600_000;

/** Nothing when it isn't one. */
export function readCompletionRequest(text: string): CompletionRequest | undefined {
  let fields: Record<string, unknown>;
  try {
    fields = fieldsOf(JSON.parse(text));
  } catch {
    return undefined;
  }
  const { model, messages, timeoutMs } = fields;
  const agent = agentIds.find((id) => id === fields['agent']);
  if (!agent || typeof model !== 'string' || !MODEL.test(model) || !isWhole(timeoutMs)) return undefined;
  if (!Array.isArray(messages) || messages.length < 1 || messages.length > 100) return undefined;
  const read = messages.map((message) => fieldsOf(message) as CompletionRequest['messages'][number]);
  if (read.some(({ role, content }) => !ROLES.includes(role) || typeof content !== 'string')) return undefined;
  return { agent, model, messages: read.map(({ role, content }) => ({ role, content })), timeoutMs };
}
