import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { container } from './container.ts';
import { httpApi } from './http-api.ts';
import { anyMcpClient, claudeCode, codexCli, cursor, mcpClient } from './mcp.ts';
import { n8n } from './n8n.ts';
import { openaiAgents } from './openai-agents.ts';
import type { IntegrationSetup } from './setup.ts';
import { telephony } from './telephony.ts';

/** What Ondrelle can set up, by the slugs of the catalogue. An integration joins the pages by its row here. */
const setups = new Map<string, () => IntegrationSetup | null>([
  ['claude-code', () => mcpClient(claudeCode)],
  ['cursor', () => mcpClient(cursor)],
  ['codex-cli', () => mcpClient(codexCli)],
  ['model-context-protocol', anyMcpClient],
  ['ondrelle-api', httpApi],
  ['docker', () => published('dockerHub')],
  ['github-container-registry', () => published('github')],
  ['openai-agents', openaiAgents],
  ['n8n', n8n],
  ['twilio', telephony],
]);

/** There is nothing to run before somebody has published it. */
function published(registry: 'dockerHub' | 'github') {
  const { containerImages } = outsideAddresses;
  return containerImages && container(containerImages[registry]);
}

export const integrationSetup = (slug: string): IntegrationSetup | null => setups.get(slug)?.() ?? null;
