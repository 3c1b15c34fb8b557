/** Coding agents on this machine that repair, operate and translate. */

import type { NewCallRequest } from './calls.ts';

/** What a person can name as the subject of a request to an agent, in the order in which it is offered. */
export const agentFeatures = [
  'repair',
  'setup',
  'clone',
  'design',
  'dub',
  'transcribe',
  'stories',
  'audiobook',
  'workflows',
  'tools',
] as const;
export type AgentFeature = (typeof agentFeatures)[number];

/** In the order of every list of them. */
export const agentIds = ['codex', 'claude', 'opencode', 'pi'] as const;
export type AgentId = (typeof agentIds)[number];

/** How the speech backend hears that an agent program is at other work. */
export const AGENT_BUSY = 'Agent is busy';

export interface AgentAvailability {
  id: AgentId;
  label: string;
  available: boolean;
  version: string;
}

export interface RepairRunState {
  status: 'idle' | 'running' | 'complete' | 'failed' | 'stopped';
  output: string;
  workspaceAvailable: boolean;
  workspacePath?: string;
  sessionId?: string;
  agent?: AgentId;
  mode?: 'diagnose' | 'fix';
  /** What the person has asked for, and what was said before. */
  report?: string;
  history?: { role: 'user' | 'assistant'; content: string }[];
  exitCode?: number;
  /** Why the folder that was just picked was refused. */
  workspaceError?: string;
}
export type RepairAgentEvent = { sessionId: string } & (
  | { type: 'state'; status: Exclude<RepairRunState['status'], 'idle'>; exitCode?: number }
  | { type: 'output'; text: string }
);

/** A phone call that an agent wants to make. It waits for the person's answer. */
export interface AgentCall extends NewCallRequest {
  id: string;
}

export interface DubTranslation {
  agent: AgentId;
  translations: { id: string; text: string }[];
}
export interface DubTranslationEvent {
  requestId?: string;
  text: string;
}
