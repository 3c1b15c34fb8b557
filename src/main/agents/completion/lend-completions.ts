/*
 * Starts the completion server, looks once for the agent programs, and gives the backend the
 * server's address, its token and the ids that were found. The function it returns takes these
 * variables back before it closes the server, so they don't outlast it.
 */
import { setBackendOnlyEnv } from '#main/backend/environment.ts';
import { agentIds } from '#shared/wire/agents.ts';
import type { AgentWork } from '../translation/translate.ts';
import { completeChat } from './complete-chat.ts';
import { startCompletionServer } from './completion-server.ts';

/** Tells the speech backend, and nobody else, how to ask the agent programs that are there now. */
export async function lendCompletions(work: AgentWork): Promise<() => Promise<void>> {
  const server = await startCompletionServer((request, signal) => completeChat(work, request, signal));
  const found = await Promise.all(agentIds.map((id) => work.programs.find(id)));
  setBackendOnlyEnv({
    ONDRELLE_LLM_AGENT_URL: server.url,
    ONDRELLE_LLM_AGENT_TOKEN: server.token,
    ONDRELLE_LLM_AGENTS: JSON.stringify(agentIds.filter((_, at) => found[at])),
  });
  return async () => {
    setBackendOnlyEnv({
      ONDRELLE_LLM_AGENT_URL: undefined,
      ONDRELLE_LLM_AGENT_TOKEN: undefined,
      ONDRELLE_LLM_AGENTS: undefined,
    });
    await server.close();
  };
}
