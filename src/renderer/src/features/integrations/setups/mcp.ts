/*
 * Writes the configuration that connects MCP clients to the backend, either for a client with a
 * known file format or for any other. A known client brings its own configure function, and
 * mcpClient supplies the address and whether a key is due. The general setup offers an HTTP
 * address with headers, and a program that the client starts itself. Both send a client id, and
 * refer to the key by a variable or a placeholder.
 */
import type { Translate } from '#page/i18n/keys.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { CLIENT_ID_HEADER } from '#shared/wire/client-voices.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as mcpRoutes from '#shared/wire/routes/mcp.ts';
import { API_KEY_ENV, backendEndpoint, remoteAuth } from './address.ts';
import { inOne, keyHint } from './key-hint.ts';
import type { IntegrationSetup, Recipe } from './setup.ts';

const ENDPOINT = addressOf(mcpRoutes.take);

interface Client {
  /**
   * Also the id in the header that configure writes. That function holds its own copy, so the two
   * must be the same, or the clientId of the setup would not be the one that is sent.
   */
  slug: string;
  /** The file that holds its servers. */
  file: string;
  docs: string;
  /**
   * keyed is true for a remote https address only; a local one and an open line both give a file
   * without the key.
   */
  configure: (url: string, keyed: boolean) => string;
}

/** `key` is how the client's file refers to a variable. */
const jsonConfig = (slug: string, key: string, type?: string) => (url: string, keyed: boolean) => {
  // Spreading false adds nothing, so without a key the Authorization header is absent, not empty.
  const headers = { [CLIENT_ID_HEADER]: slug, ...(keyed && { Authorization: `Bearer ${key}` }) };
  // JSON.stringify leaves out undefined values, so a client without a type gets no such field.
  return JSON.stringify({ mcpServers: { ondrelle: { type, url, headers } } }, null, 2);
};

/**
 * This format wants the bare name of the variable, not a reference with a dollar sign. The empty
 * last item ends the file with a line break.
 */
const tomlConfig = (slug: string) => (url: string, keyed: boolean) =>
  [
    '[mcp_servers.ondrelle]',
    `url = ${JSON.stringify(url)}`,
    `http_headers = { ${JSON.stringify(CLIENT_ID_HEADER)} = ${JSON.stringify(slug)} }`,
    ...(keyed ? [`bearer_token_env_var = ${JSON.stringify(API_KEY_ENV)}`] : []),
    '',
  ].join('\n');

export const claudeCode: Client = {
  slug: 'claude-code',
  file: '.mcp.json',
  docs: 'https://code.claude.com/docs/en/mcp',
  configure: jsonConfig('claude-code', `\${${API_KEY_ENV}}`, 'http'),
};

/**
 * Its reference reads ${env:KESTRANE_API_KEY}, where Claude Code's has no env: in it; the
 * backslash keeps the template from filling it in here.
 */
export const cursor: Client = {
  slug: 'cursor',
  file: '.cursor/mcp.json',
  docs: 'https://cursor.com/docs/context/mcp',
  configure: jsonConfig('cursor', `\${env:${API_KEY_ENV}}`),
};

export const codexCli: Client = {
  slug: 'codex-cli',
  file: '~/.codex/config.toml',
  docs: 'https://developers.openai.com/codex/mcp',
  configure: tomlConfig('codex-cli'),
};

export const mcpClient = ({ slug, file, docs, configure }: Client): IntegrationSetup => ({
  capabilities: ['mcp'],
  tagline: 'integrationCatalog.tagline.mcpClient',
  docs,
  clientId: slug,
  recipes(baseUrl, t) {
    const url = backendEndpoint(baseUrl, ENDPOINT);
    if (!url) return null;
    return [
      {
        id: 'config',
        title: t('integrationCatalog.block.clientConfig'),
        hint: inOne(t('integrationCatalog.setupHint', { file }), keyHint(url, t)),
        text: configure(url, remoteAuth(url) === 'bearer'),
      },
    ];
  },
});

/** Where the user puts in what only they know. */
const CLIENT = '<your-client-id>';

/** The program that comes with the source code, for clients that start their servers themselves. */
const started = (base: string, keyed: boolean) => ({
  command: 'node',
  // Not every client starts its servers in a folder that it is told.
  args: ['/path/to/Ondrelle/scripts/mcp-stdio.mjs'],
  env: { KESTRANE_URL: base, KESTRANE_CLIENT_ID: CLIENT, ...(keyed && { [API_KEY_ENV]: '<backend API key>' }) },
});

function anyClient(baseUrl: string, t: Translate): Recipe[] | null {
  const base = backendEndpoint(baseUrl, '');
  if (!base) return null;
  // Joins without a doubled slash, because backendEndpoint has cut any slashes from the end of the
  // base.
  const url = base + ENDPOINT;
  // Holds for base as well, since remoteAuth looks at host and protocol and not at the path.
  const keyed = remoteAuth(url) === 'bearer';
  const lines = [`URL: ${url}`, 'Transport: Streamable HTTP', `Header: ${CLIENT_ID_HEADER}: ${CLIENT}`];
  if (keyed) lines.push(`Header: Authorization: Bearer $${API_KEY_ENV}`);
  return [
    {
      id: 'http',
      title: t('integrationCatalog.block.streamableHttp'),
      hint: inOne(t('integrationCatalog.mcpHttpHint', { header: CLIENT_ID_HEADER }), keyHint(url, t)),
      text: `${lines.join('\n')}\n`,
    },
    {
      id: 'stdio',
      title: t('integrationCatalog.block.stdio'),
      hint: t('integrationCatalog.mcpStdioHint'),
      text: JSON.stringify({ mcpServers: { ondrelle: started(base, keyed) } }, null, 2),
    },
  ];
}

export const anyMcpClient = (): IntegrationSetup => ({
  capabilities: ['mcp'],
  tagline: 'integrationCatalog.tagline.mcp',
  docs: guideUrl('mcp'),
  clientId: '',
  recipes: anyClient,
});
