import * as v from 'valibot';
import { readAs } from '#shared/utils/stored.ts';
import { AGENT_BUSY } from '#shared/wire/agents.ts';
import type { ProviderSettings } from '../state/choices.ts';
import type { Environment } from './environment.ts';
import { askApplication } from './application.ts';
import type { askJson } from './http-client.ts';
import { addressOf, type Agents, isAllowed, type Provider } from './providers.ts';
import { askServer, type Fault, faultOf, modelNamesIn } from './server-answer.ts';

export interface Message {
  role: 'system' | 'user' | 'assistant';
  content: string;
}

/** A provider with everything that is needed to ask it. */
export interface Line {
  provider: Provider;
  settings: ProviderSettings;
  key: string | undefined;
  environment: Environment;
  agents: Agents;
}

export type Answer<T, F = Fault> = { value: T; fault?: undefined } | { fault: F };

const completion = v.object({
  choices: v.looseTuple([v.object({ message: v.object({ content: v.string() }) })]),
});
const agentAnswer = v.object({ text: v.string() });
const busyAnswer = v.object({ error: v.literal(AGENT_BUSY) });

/**
 * A server says nothing before it has the whole answer, which is about as long as what was asked. Large models on slow machines
 * take their time for the first word, and for each letter.
 */
const PATIENCE_MS = { firstWord: 60_000, letter: 100, most: 300_000 };
/** A program starts first, and says nothing before it has the whole answer. */
const AGENT_PATIENCE_MS = 180_000;

/** Sends a chat and gives the answer to its last message. */
export async function complete(line: Line, messages: Message[], signal: AbortSignal): Promise<Answer<string>> {
  const { provider, settings, agents } = line;
  const { model = '' } = settings;
  if (provider.transport === 'cli') return await askAgent(agents, { agent: provider.id, model, messages }, signal);
  if (!model) return { fault: 'config' };
  const answer = await ask(line, 'chat/completions', signal, { model, messages, stream: false });
  if (answer.fault) return answer;
  return textOr(readAs(completion, answer.value)?.choices[0].message.content);
}

export async function listModels(line: Line, signal: AbortSignal): Promise<Answer<string[]>> {
  const answer = await ask(line, 'models', signal);
  return answer.fault ? answer : { value: modelNamesIn(answer.value) };
}

/** Some models think aloud before they answer, and some servers hand out only the end of the thoughts' mark. */
const withoutThoughts = (text: string) => text.replaceAll(/<think>.*?(<\/think>|$)/gs, '').replace(/^.*<\/think>/s, '');

const textOr = (text: string | undefined): Answer<string> =>
  text !== undefined ? { value: withoutThoughts(text) } : { fault: 'error' };

async function ask({ settings, key, environment }: Line, path: string, signal: AbortSignal, body?: object) {
  if (!isAllowed(settings)) return { fault: 'config' as const };
  const base = addressOf(settings);
  const letters = body ? JSON.stringify(body).length : 0;
  const silenceMs = Math.min(PATIENCE_MS.most, PATIENCE_MS.firstWord + PATIENCE_MS.letter * letters);
  return await orFault(signal, () => askServer(environment, base, path, { key, body, signal, silenceMs }));
}

async function askAgent({ lender }: Agents, chat: object, signal: AbortSignal) {
  if (!lender) return { fault: 'config' as const };
  const answer = await orFault(signal, () =>
    askApplication(lender, '/complete', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ ...chat, timeoutMs: AGENT_PATIENCE_MS }),
      signal,
      // The application is the one to say that the time is over.
      silenceMs: AGENT_PATIENCE_MS + 5000,
    }),
  );
  return answer.fault ? answer : textOr(readAs(agentAnswer, answer.value)?.text);
}

async function orFault(signal: AbortSignal, work: () => ReturnType<typeof askJson>): Promise<Answer<unknown>> {
  try {
    const { status, value } = await work();
    const fault = readAs(busyAnswer, value) ? 'busy' : faultOf(status);
    return fault ? { fault } : { value };
  } catch (error) {
    if (signal.aborted) throw error;
    return { fault: 'network' };
  }
}
