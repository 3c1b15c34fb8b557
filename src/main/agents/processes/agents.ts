import type { AgentId } from '#shared/wire/agents.ts';

interface Agent {
  label: string;
  /** Searched among the user's programs. */
  command: string;
}

/** The programs that Ondrelle knows how to talk to. */
export const AGENTS: Readonly<Record<AgentId, Agent>> = {
  codex: { label: 'Codex', command: 'codex' },
  claude: { label: 'Claude Code', command: 'claude' },
  opencode: { label: 'OpenCode', command: 'opencode' },
  pi: { label: 'Pi', command: 'pi' },
};
