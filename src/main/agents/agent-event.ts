import * as v from 'valibot';
import { ifSound, soundList, usually } from '#shared/utils/stored.ts';

const text = ifSound(v.string());
const part = v.object({ type: text, text, name: text });

/** What agent programs tell of their work, a JSON object on each line. Each has its own way, and none has all of this. */
export const agentEvent = v.object({
  type: text,
  text,
  result: text,
  delta: text,
  assistantMessageEvent: usually(v.object({ delta: text }), {}),
  part: usually(v.object({ text, tool: text }), {}),
  message: usually(
    v.object({
      role: text,
      content: usually(
        v.union([
          v.pipe(
            v.string(),
            v.transform((said) => [{ text: said } as v.InferOutput<typeof part>]),
          ),
          soundList(part),
        ]),
        [],
      ),
    }),
    { content: [] },
  ),
  error: ifSound(
    v.union([
      v.string(),
      v.object({
        message: text,
        data: usually(v.object({ message: text, statusCode: ifSound(v.number()) }), {}),
      }),
    ]),
  ),
  is_api_error_message: usually(v.boolean(), false),
  api_error_status: ifSound(v.number()),
});
export type AgentEvent = v.InferOutput<typeof agentEvent>;
