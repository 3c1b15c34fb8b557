import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import type { RepairStartRequest } from '#bridge/table.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import type { RepairAgentEvent, RepairRunState } from '#shared/wire/agents.ts';

type RunStatus = Exclude<RepairRunState['status'], 'idle'>;

export interface UserMessage {
  id: string;
  role: 'user';
  content: string;
}
export interface AgentMessage {
  id: string;
  role: 'assistant';
  /** The end of what the agent has written. */
  content: string;
  /** How much of its beginning is no longer kept. */
  dropped: number;
  /** After a reload nobody knows any more how the runs before the last one ended. */
  status: RunStatus | 'unknown';
  /** Of the host's run, once that is known. */
  sessionId?: string;
}
type Message = UserMessage | AgentMessage;
type HistoryEntry = NonNullable<RepairStartRequest['history']>[number];

interface Conversation {
  messages: readonly Message[];
  draft: string;
  /** The answer that the newest run writes into. */
  activeId: string;
}

const MAX_MESSAGES = 40;
const MAX_OUTPUT = 250_000;
const HISTORY_MESSAGES = 12;
const HISTORY_CHARS = 4000;
const LEFT_RUN_KEY = 'ondrelle.left-agent-run';

const EMPTY: Conversation = { messages: [], draft: '', activeId: '' };

/** The one conversation with the agent. It is gone with the page; the host then still knows its last run. */
export const agentConversation = createStore<Conversation>(() => EMPTY);

const isActive =
  (id: string) =>
  (message: Message): message is AgentMessage =>
    message.id === id && message.role === 'assistant';
const activeMessage = ({ messages, activeId }: Conversation) => messages.find(isActive(activeId));

const runs = (conversation: Conversation): boolean => activeMessage(conversation)?.status === 'running';
export const agentRuns = (): boolean => runs(agentConversation.getState());
export const useAgentRuns = (): boolean => useStore(agentConversation, runs);

/** What the person says, and the answer to come, whose id this gives. */
export function beginAgentTurn(content: string): string {
  const id = crypto.randomUUID();
  agentConversation.setState(({ messages }) => ({
    messages: [
      ...messages.slice(2 - MAX_MESSAGES),
      { id: crypto.randomUUID(), role: 'user', content },
      { id, role: 'assistant', content: '', dropped: 0, status: 'running' },
    ],
    draft: '',
    activeId: id,
  }));
  return id;
}

export function updateAgentTurn(id: string, patch: Partial<Omit<AgentMessage, 'id' | 'role'>>): void {
  agentConversation.setState(({ messages }) => ({
    messages: messages.map((message) => (isActive(id)(message) ? { ...message, ...patch } : message)),
  }));
}

export const setAgentDraft = (draft: string): void => agentConversation.setState({ draft });

/** The host goes on telling of its last run, which must not come back with a reload. */
export function newAgentChat(): void {
  const { messages } = agentConversation.getState();
  const left = messages.findLast((message) => message.role === 'assistant' && message.sessionId !== undefined);
  if (left?.role === 'assistant') writeStored(LEFT_RUN_KEY, left.sessionId!);
  agentConversation.setState(EMPTY);
}

/** Takes in what the host tells of its run. Every run is announced before anything else is told of it. */
export function receiveAgentEvent(event: RepairAgentEvent): void {
  const active = activeMessage(agentConversation.getState());
  if (!active) return;
  const announced = event.type === 'state' && event.status === 'running';
  if (active.sessionId ? active.sessionId !== event.sessionId : !announced) return;
  if (event.type === 'output') {
    const all = active.content + event.text;
    const content = all.slice(-MAX_OUTPUT);
    updateAgentTurn(active.id, { content, dropped: active.dropped + all.length - content.length });
  } else updateAgentTurn(active.id, { sessionId: event.sessionId, status: event.status });
}

/** The host's own record of its current or last run; it holds all that was told of that run until now. */
export function restoreAgentTurn({ sessionId, status, output, report, history = [] }: RepairRunState): void {
  if (!sessionId || status === 'idle') return;
  const { messages, activeId } = agentConversation.getState();
  const known = messages.find(
    (message): message is AgentMessage => message.role === 'assistant' && message.sessionId === sessionId,
  );
  if (known) {
    // Its end may have been told since.
    if (known.status !== 'running' && status === 'running') return;
    updateAgentTurn(known.id, { content: output, dropped: 0, status });
    return;
  }
  if (activeId || (!output && status !== 'running') || sessionId === readStored(LEFT_RUN_KEY)) return;
  const id = crypto.randomUUID();
  const before = report ? [...history, { role: 'user', content: report } as const] : history;
  agentConversation.setState({
    messages: [...before.map(saidBefore), { id, role: 'assistant', content: output, dropped: 0, status, sessionId }],
    activeId: id,
  });
}

const saidBefore = ({ role, content }: HistoryEntry): Message => {
  const id = crypto.randomUUID();
  return role === 'user' ? { id, role, content } : { id, role, content, dropped: 0, status: 'unknown' };
};

/** What was said before, for the next request. */
export const conversationHistory = (): HistoryEntry[] =>
  agentConversation
    .getState()
    .messages.filter((message) => message.content && (message.role === 'user' || message.status !== 'running'))
    .slice(-HISTORY_MESSAGES)
    .map(({ role, content }) => ({ role, content: content.slice(-HISTORY_CHARS) }));
