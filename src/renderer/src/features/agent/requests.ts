/*
 * Turns what the page or the person asks into runs of the agent program and writes the outcome
 * back into the dock and the conversation. A request from elsewhere is put into the field as a
 * proposal and may also be marked as pending, which a later call sends if an agent can take it.
 * Both ways of sending meet in one function, which refuses to overlap with another start or run.
 * When a start fails, the text goes back into the field.
 */
import type { RepairStartRequest } from '#bridge/table.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { DEFAULT_REPAIR_AGENT_KEY, type RepairRequest } from '#page/lib/repair-request.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import {
  agentRuns,
  beginAgentTurn,
  conversationHistory,
  newAgentChat,
  restoreAgentTurn,
  setAgentDraft,
  updateAgentTurn,
} from './conversation.ts';
import { agentDock, chosenAgent, setAgentDock, showCheckout } from './dock.ts';
import { endProposal, proposeRequest } from './proposal.ts';
import { runContext } from './run-context.ts';

/** The others describe a failure, which may lie in the code. */
const isAction = (report: string): boolean => report.trimStart().startsWith('ACTION_REQUEST:');

/**
 * True from before the first await in sendToAgent until the start has settled, so that a second
 * call in between returns at once.
 */
let starting = false;

/** What another part of the page asks of the agent: a report, or just that the dock opens. */
export function receiveAgentRequest({ report, autoFix = false }: RepairRequest): void {
  setAgentDock({ open: true });
  if (!report) return;
  const source = !isAction(report);
  // A report of a failure goes with access to the source and opens the details; an action request
  // leaves them as they are.
  setAgentDock({ pending: autoFix ? report : null, ...(source && { details: true }) });
  proposeRequest({ draft: report, features: ['repair'], source });
}

/** An agent begins by itself only when the person has used it before; else the request stays in the field. */
export function sendPendingRequest(): void {
  const dock = agentDock.getState();
  const { pending, harness } = dock;
  if (pending === null || !chosenAgent(dock)?.available || agentRuns() || starting) return;
  // Cleared before the stored choice is compared, so a request that may not start by itself isn't
  // tried again. Its text is still in the field as the proposal.
  setAgentDock({ pending: null });
  if (readStored(DEFAULT_REPAIR_AGENT_KEY) !== harness) return;
  void sendToAgent({ text: pending, mode: 'fix', source: !isAction(pending) });
}

interface Sending {
  text: string;
  mode: RepairStartRequest['mode'];
  source: boolean;
}

export async function sendToAgent({ text, mode, source }: Sending): Promise<void> {
  const repair = getBridge()?.repair;
  const dock = agentDock.getState();
  // Read before endProposal, which puts the earlier features back into the dock; the run has to
  // get those that belonged to the request.
  const { harness, features, checkout, proposal } = dock;
  if (!repair || !chosenAgent(dock)?.available || starting || agentRuns() || !text.trim()) return;
  if (source && !checkout.available) {
    // Returns before a turn begins and before the proposal ends, so text and choices stay while
    // the details open.
    setAgentDock({ details: true });
    return;
  }
  starting = true;
  setAgentDock({ error: '' });
  // Taken before the new turn begins, since the report is handed over separately.
  const history = conversationHistory();
  const report = text.trim();
  const turn = beginAgentTurn(report);
  endProposal();
  try {
    const { sessionId } = await repair.start({
      agent: harness,
      mode,
      workspace: source ? 'source' : 'app',
      features: [...features],
      report,
      history,
      context: runContext(),
    });
    updateAgentTurn(turn, { sessionId });
    writeStored(DEFAULT_REPAIR_AGENT_KEY, harness);
  } catch (error) {
    updateAgentTurn(turn, { status: 'failed' });
    setAgentDock({ error: describeError(error) });
    // Another request may have come meanwhile.
    if (agentDock.getState().proposal) return;
    // The proposal was ended above, so it is proposed anew with the features and source it was
    // sent with. A plain draft needs no choices restored.
    if (proposal) proposeRequest({ draft: text, features, source });
    else setAgentDraft(text);
  } finally {
    // Reached after the early return in the catch as well; otherwise nothing could be sent again.
    starting = false;
  }
}

export async function stopAgent(): Promise<void> {
  try {
    const state = await getBridge()?.repair.stop();
    // A run that has ended already tells of no end.
    if (state) restoreAgentTurn(state);
  } catch (error) {
    setAgentDock({ error: describeError(error) });
  }
}

export async function chooseCheckout(): Promise<void> {
  try {
    const state = await getBridge()?.repair.chooseWorkspace();
    if (!state) return;
    showCheckout(state);
    // An accepted folder clears the refusal of an earlier one.
    setAgentDock({ refusal: state.workspaceError ?? null });
  } catch (error) {
    console.error('[repair] choosing the source folder failed', error);
    setAgentDock({ error: tr('repairAgent.chooseFailed') });
  }
}

/**
 * Ending the proposal brings back the draft and the choices that it had taken the place of.
 */
export function beginNewChat(): void {
  newAgentChat();
  endProposal();
  setAgentDock({ error: '' });
}
