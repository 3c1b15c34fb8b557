/** Coding agents on this machine that repair, operate and translate. */

type AgentId = 'codex' | 'claude' | 'opencode' | 'pi';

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
  exitCode?: number;
  /** Why the folder that was just picked was refused. */
  workspaceError?: string;
}
export type RepairAgentEvent = { sessionId: string } & (
  | { type: 'state'; status: Exclude<RepairRunState['status'], 'idle'>; exitCode?: number }
  | { type: 'output'; text: string }
);

export interface DubTranslation {
  agent: AgentId;
  translations: { id: string; text: string }[];
}
export interface DubTranslationEvent {
  requestId?: string;
  text: string;
}
