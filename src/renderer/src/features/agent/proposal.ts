import { agentConversation, setAgentDraft } from './conversation.ts';
import { agentDock, setAgentDock, type Wish } from './dock.ts';

const EDGE = 20;

/** Whether somebody only works on a request, and hasn't written something else over it. */
const goesOn = (draft: string, request: string): boolean =>
  draft.startsWith(request.slice(0, EDGE)) || draft.endsWith(request.slice(-EDGE));

function showWish({ draft, ...choices }: Wish): void {
  setAgentDraft(draft);
  setAgentDock(choices);
}

/** Puts a request with its own choices into the field. What it takes the place of comes back once it has gone. */
export function proposeRequest(request: Wish): void {
  const { proposal, features, source } = agentDock.getState();
  const now = { draft: agentConversation.getState().draft, features, source };
  setAgentDock({ proposal: { request: request.draft, before: proposal?.request ? proposal.before : now } });
  showWish(request);
}

/** The proposed request was sent or isn't wanted. What an agent may do for it ends with it. */
export function endProposal(): void {
  const { proposal } = agentDock.getState();
  if (!proposal) return;
  setAgentDock({ proposal: null, pending: null });
  showWish(proposal.before);
}

/** What the person writes into the field. */
export function writeDraft(draft: string): void {
  const { proposal } = agentDock.getState();
  if (proposal && !draft) {
    endProposal();
    return;
  }
  setAgentDraft(draft);
  if (!proposal || goesOn(draft, proposal.request)) return;
  const { draft: earlier, ...choices } = proposal.before;
  setAgentDock({ ...choices, pending: null, proposal: { request: '', before: { draft: earlier } } });
}
