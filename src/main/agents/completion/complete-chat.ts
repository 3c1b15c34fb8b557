import { randomUUID } from 'node:crypto';
import { translateByAgent, type AgentWork } from '../translation/translate.ts';
import type { CompletionRequest } from './completion-request.ts';

/** Its example must not pass for the answer: some programs repeat what they were asked. */
const task = (id: string) =>
  'Complete the chat below as an assistant that has words alone. Follow its system message and answer its last user ' +
  'message. Use no tools and read no files. Answer with exactly one JSON object of the form ' +
  `{"translations":[{"id":"given id","text":"your answer"}]}, where the given id is ${id}. If the chat asks for JSON, put that inside the text.`;

/** Has an agent program answer a chat, in the same closed surroundings as a translation. */
export async function completeChat(
  work: AgentWork,
  { agent, model, messages, timeoutMs }: CompletionRequest,
  signal: AbortSignal,
): Promise<string> {
  const id = randomUUID();
  const { translations } = await translateByAgent(
    work,
    {
      agent,
      purpose: 'translate',
      targetLanguage: 'en',
      segments: [{ id, sourceText: 'completion', start: 0, end: 1 }],
    },
    { prompt: `${task(id)}\n${JSON.stringify(messages)}`, model, timeoutMs, signal },
  );
  return translations[0]!.text;
}
