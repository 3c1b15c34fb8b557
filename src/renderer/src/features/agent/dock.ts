import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { RepairStartRequest } from '#bridge/table.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { DEFAULT_REPAIR_AGENT_KEY, repairAgents } from '#page/lib/repair-request.ts';
import { readStored } from '#page/lib/storage/stored-text.ts';
import { agentIds, type AgentAvailability, type RepairRunState } from '#shared/wire/agents.ts';
import { receiveAgentEvent, restoreAgentTurn } from './conversation.ts';

type Harness = RepairStartRequest['agent'];
export type Feature = NonNullable<RepairStartRequest['features']>[number];

/** What stands in the field, and what is chosen for it. */
export type Wish = { draft: string } & Partial<Pick<AgentDock, 'features' | 'source'>>;

interface AgentDock {
  open: boolean;
  /** Agent programs, those that aren't installed included. */
  agents: readonly AgentAvailability[];
  harness: Harness;
  mode: RepairStartRequest['mode'];
  features: readonly Feature[];
  /** The run may change the code of the application, in the checkout that the host knows. */
  source: boolean;
  checkout: { available: boolean; path: string };
  /** Why the folder chosen last was refused. */
  refusal: string | null;
  details: boolean;
  error: string;
  /** A request that is sent by itself as soon as an agent can take it. */
  pending: string | null;
  /** What another part of the page asks for, as long as it stands in the field; empty once it was written over. */
  proposal: { request: string; before: Wish } | null;
}

const savedHarness = (): Harness => agentIds.find((id) => id === readStored(DEFAULT_REPAIR_AGENT_KEY)) ?? 'codex';

/** What is chosen in the agent's dock. The gate and the studio show the same one. */
export const agentDock = createStore<AgentDock>(() => ({
  open: false,
  agents: [],
  harness: savedHarness(),
  mode: 'fix',
  features: [],
  source: false,
  checkout: { available: false, path: '' },
  refusal: null,
  details: false,
  error: '',
  pending: null,
  proposal: null,
}));
export const useAgentDock = (): AgentDock => useStore(agentDock);
export const setAgentDock = (patch: Partial<AgentDock>): void => agentDock.setState(patch);

export const chosenAgent = ({ agents, harness }: AgentDock): AgentAvailability | undefined =>
  agents.find(({ id }) => id === harness);

/** Programs have been looked for, and none of them can be asked. */
export const lacksAgent = (dock: AgentDock): boolean => dock.agents.length > 0 && !chosenAgent(dock)?.available;

export function toggleFeature(feature: Feature, on: boolean): void {
  agentDock.setState(({ features }) => {
    const others = features.filter((other) => other !== feature);
    return { features: on ? [...others, feature] : others };
  });
}

let scansIssued = 0;
let scanShown = 0;

async function scanAgents(refresh: boolean): Promise<void> {
  const scan = ++scansIssued;
  const agents = (await getBridge()?.repair.list({ refresh })) ?? [];
  // A later one has answered before.
  if (scan < scanShown) return;
  scanShown = scan;
  const usable = agents.filter(({ available }) => available);
  repairAgents.setState({ installed: usable.length > 0 });
  agentDock.setState((dock) => {
    const keeps = usable.length === 0 || usable.some(({ id }) => id === dock.harness);
    return { agents, harness: keeps ? dock.harness : usable[0]!.id };
  });
}

/** Programs may have been installed since. */
export const rescanAgents = (): void => void scanAgents(true).catch(() => {});

export const showCheckout = ({ workspaceAvailable, workspacePath = '' }: RepairRunState): void =>
  setAgentDock({ checkout: { available: workspaceAvailable, path: workspacePath } });

/** Keeps up with the host's runs until the function that it gives is called. */
export function followAgent(): () => void {
  const repair = getBridge()?.repair;
  if (!repair) return () => {};
  let following = true;
  const fail = (error: unknown) => {
    if (following) setAgentDock({ error: describeError(error) });
  };
  const unsubscribe = repair.onEvent(receiveAgentEvent);
  // Apart from the search for programs, which takes seconds: what is known of the run would be old by then.
  repair.getState().then((state) => {
    if (!following) return;
    showCheckout(state);
    restoreAgentTurn(state);
  }, fail);
  scanAgents(false).catch(fail);
  return () => {
    following = false;
    unsubscribe();
  };
}
