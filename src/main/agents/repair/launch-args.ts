/*
 * Turns the facts of a run into the command line of the chosen agent program. The prompt itself is
 * never among the arguments: OpenCode gets the path of a file, the others read standard input. In
 * a run without a checkout no entry looks at `mode`, so there the bridge, which is told the mode
 * too, has to hold the difference.
 */
import type { AgentId } from '#shared/wire/agents.ts';
import type { RepairMode } from './api-bridge.ts';
import type { BridgeFiles } from './bridge-files.ts';

interface RunFacts {
  mode: RepairMode;
  /** Works through the application alone, without a checkout. */
  app: boolean;
  files: BridgeFiles['paths'];
}

const TOOL = 'mcp__ondrelle__api_request';
const ONLY_TOOL = ['--tools', TOOL, '--allowedTools', TOOL, '--permission-mode', 'dontAsk', '--no-session-persistence'];
const CODEX_NETWORK = ['--config', 'sandbox_workspace_write.network_access=true'];

const ARGUMENTS: Record<AgentId, (run: RunFacts) => string[]> = {
  codex({ app, mode }) {
    // The lone `-` has Codex read its prompt from standard input.
    const plain = ['--color', 'never', '-'];
    if (app) {
      return ['exec', '--approve-for-me', '--ephemeral', '--skip-git-repo-check', ...CODEX_NETWORK, ...plain];
    }
    return mode === 'fix'
      ? ['exec', '--approve-for-me', ...CODEX_NETWORK, ...plain]
      : ['exec', '--sandbox', 'read-only', '--ephemeral', ...plain];
  },
  claude({ app, mode, files }) {
    const stream = ['-p', '--output-format', 'stream-json', '--verbose'];
    // With a checkout, "fix" may edit files, and "diagnose" stays in plan mode.
    if (!app) return [...stream, '--permission-mode', mode === 'fix' ? 'acceptEdits' : 'plan'];
    return [...stream, '--restricted', '--strict-mcp-config', '--mcp-config', files.mcp, ...ONLY_TOOL];
  },
  opencode({ app, mode, files }) {
    const freedom = app ? ['--pure'] : mode === 'fix' ? ['--auto'] : [];
    const request = ['Follow the attached Ondrelle repair request.', '--file', files.prompt];
    return ['run', '--format', 'json', ...freedom, ...request];
  },
  pi: () => ['--print', '--mode', 'json'],
};

export const repairArguments = (agent: AgentId, run: RunFacts): string[] => ARGUMENTS[agent](run);
