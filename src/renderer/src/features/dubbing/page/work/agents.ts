/*
 * Keeps the available agents and the chosen one in a store outside React, so that loading and
 * choosing work without a component. Loading fills the store, and choosing also writes the id for
 * the next start.
 */
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { getBridge } from '#page/lib/bridge.ts';
import { DEFAULT_REPAIR_AGENT_KEY } from '#page/lib/repair-request.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import type { AgentAvailability } from '#shared/wire/agents.ts';

interface TranslationAgents {
  /** Those that are there. */
  agents: readonly AgentAvailability[];
  chosen: AgentAvailability | undefined;
  loading: boolean;
}

/** Agent programs of this computer that can translate lines. */
const translationAgents = createStore<TranslationAgents>(() => ({ agents: [], chosen: undefined, loading: true }));

export const useTranslationAgents = (): TranslationAgents => useStore(translationAgents);

export async function loadTranslationAgents(): Promise<void> {
  // No bridge and a failed request both end in an empty list, so loading comes to an end either
  // way.
  const found =
    (await getBridge()
      ?.repair.list()
      .catch(() => [])) ?? [];
  const agents = found.filter(({ available }) => available);
  const remembered = readStored('ondrelle.defaultTranslationAgent') ?? readStored(DEFAULT_REPAIR_AGENT_KEY);
  // A remembered agent that is no longer available gives way to the first in the list; an empty
  // list leaves undefined.
  const chosen = agents.find(({ id }) => id === remembered) ?? agents[0];
  translationAgents.setState({ agents, chosen, loading: false });
}

export function chooseTranslationAgent(chosen: AgentAvailability): void {
  translationAgents.setState({ chosen });
  writeStored('ondrelle.defaultTranslationAgent', chosen.id);
}
