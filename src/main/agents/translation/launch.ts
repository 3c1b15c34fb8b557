import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AgentId } from '#shared/wire/agents.ts';
import { OPENCODE_SCHEMA } from '../repair/bridge-files.ts';

/** Each program without tools, without what the user has set up for their own work, and without a trace left behind. */
const ARGUMENTS: Readonly<Record<AgentId, readonly string[]>> = {
  codex: words(
    'exec --sandbox read-only --ephemeral --skip-git-repo-check --ignore-user-config',
    '-c features.shell_tool=false --color never -',
  ),
  claude: [
    ...words('-p --output-format stream-json --verbose --permission-mode plan --restricted --tools'),
    '',
    ...words('--no-session-persistence --strict-mcp-config --mcp-config {"mcpServers":{}}'),
  ],
  opencode: words('run --format json --pure'),
  pi: words(
    '--print --mode json --no-tools --no-extensions --no-skills --no-prompt-templates',
    '--no-context-files --no-session --offline',
  ),
};

function words(...lines: string[]): string[] {
  return lines.join(' ').split(' ');
}

interface Launch {
  args: string[];
  /** For standard input. */
  input?: string;
  env: Record<string, string>;
}

/** How a program is asked for one answer. What it has to read as files is put into the folder. */
export async function prepareLaunch(agent: AgentId, prompt: string, model: string, folder: string): Promise<Launch> {
  const args = [...ARGUMENTS[agent], ...(model ? ['--model', model] : [])];
  const env = { NO_COLOR: '1', FORCE_COLOR: '0' };
  if (agent !== 'opencode') return { args, input: prompt, env };
  const file = join(folder, `${crypto.randomUUID()}.md`);
  const config = join(folder, 'opencode.json');
  await writeFile(file, prompt, { mode: 0o600 });
  await writeFile(config, JSON.stringify({ $schema: OPENCODE_SCHEMA, permission: { '*': 'deny' } }), { mode: 0o600 });
  args.push('Process the attached request and return only the requested JSON.', '--file', file);
  return { args, env: { ...env, OPENCODE_CONFIG: config } };
}
