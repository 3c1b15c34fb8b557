/*
 * Turns the text of a completion request into a typed object, or into undefined if its shape or
 * limits don't fit.
 */
import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';
import { agentIds } from '#shared/wire/agents.ts';

/**
 * The model may be empty; otherwise it begins with a letter or digit, so that it can't pass for an
 * option such as --help.
 */
const completionRequest = v.object({
  agent: v.picklist(agentIds),
  /** It becomes an argument of the program. */
  model: v.pipe(v.string(), v.regex(/^(?:[A-Za-z0-9][\w./:@+-]{0,199})?$/)),
  messages: v.pipe(
    v.array(v.object({ role: v.picklist(['system', 'user', 'assistant']), content: v.string() })),
    v.minLength(1),
    v.maxLength(100),
  ),
  timeoutMs: v.pipe(v.number(), v.minValue(1000), v.maxValue(600_000)),
});
export type CompletionRequest = v.InferOutput<typeof completionRequest>;

/** Nothing when it isn't one. */
export const readCompletionRequest = (text: string): CompletionRequest | undefined =>
  readAs(completionRequest, valueIn(text));
