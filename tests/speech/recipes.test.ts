import { execFile } from 'node:child_process';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { parse as parseToml } from 'smol-toml';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { parse as parseYaml } from 'yaml';
import { integrationCatalogue } from '#shared/config/integrations/catalogue.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { integrationSetup } from '#page/features/integrations/setups/setups.ts';
import type { Translate } from '#page/i18n/keys.ts';
import { startSpeech } from '#tests/support/speech.ts';

const run = promisify(execFile);
const KEY = 'KESTRANE_API_KEY';

beforeAll(() => {
  outsideAddresses.containerImages = { dockerHub: 'images.example/ondrelle', github: 'registry.example/ondrelle' };
});
afterAll(() => {
  outsideAddresses.containerImages = null;
});

/** What the page offers for a backend at this address, by integration and recipe. */
function recipesFor(baseUrl: string) {
  const keys = ((key: string) => key) as Translate;
  const all = integrationCatalogue.flatMap(({ slug }) =>
    (integrationSetup(slug)?.recipes?.(baseUrl, keys) ?? []).map(({ id, text, hint }) => ({
      name: `${slug} ${id}`,
      text,
      hint,
    })),
  );
  return (name: string) => {
    const found = all.filter((recipe) => recipe.name === name);
    expect(found, name).toHaveLength(1);
    return found[0]!;
  };
}

async function folder() {
  const made = await mkdtemp(join(tmpdir(), 'ondrelle-recipes-'));
  onTestFinished(() => rm(made, { recursive: true, force: true }));
  return made;
}

const server = (text: string) => (JSON.parse(text) as { mcpServers: { ondrelle: unknown } }).mcpServers.ondrelle;

test.each([
  ['http://127.0.0.1:3900', 'none'],
  ['https://speech.example/studio/', 'bearer'],
  ['http://speech.example', 'insecure'],
])('every recipe for %s is sound in its own format, and holds no key', async (address, auth) => {
  const recipe = recipesFor(address);
  const base = address.replace(/\/$/, '');
  const url = `${base}/mcp/`;
  const keyed = auth === 'bearer';
  const header = (slug: string, key: string) => ({
    'X-Kestrane-Client-Id': slug,
    ...(keyed && { Authorization: `Bearer ${key}` }),
  });

  expect(server(recipe('claude-code config').text)).toEqual({
    type: 'http',
    url,
    headers: header('claude-code', `\${${KEY}}`),
  });
  expect(server(recipe('cursor config').text)).toEqual({ url, headers: header('cursor', `\${env:${KEY}}`) });
  expect(parseToml(recipe('codex-cli config').text)).toEqual({
    mcp_servers: {
      ondrelle: {
        url,
        http_headers: { 'X-Kestrane-Client-Id': 'codex-cli' },
        ...(keyed && { bearer_token_env_var: KEY }),
      },
    },
  });
  expect(server(recipe('model-context-protocol stdio').text)).toMatchObject({ env: { KESTRANE_URL: base } });

  const workflow = JSON.parse(recipe('n8n workflow').text) as { id: string; nodes: { parameters: object }[] };
  expect(workflow.id).toMatch(/^[0-9a-f]{20}$/);
  expect(workflow.nodes[1]!.parameters).toMatchObject({ url: `${base}/v1/audio/speech` });

  for (const name of ['ondrelle-api python', 'openai-agents script'])
    await run('python3', ['-c', 'import ast, sys; ast.parse(sys.argv[1])', recipe(name).text]);
  for (const name of ['ondrelle-api speech', 'ondrelle-api transcription', 'docker run'])
    await run('bash', ['-n', '-c', recipe(name).text]);

  // The agents' own language model has a key of its own.
  const remote = [
    'claude-code config',
    'cursor config',
    'codex-cli config',
    'model-context-protocol http',
    'ondrelle-api speech',
    'ondrelle-api transcription',
    'ondrelle-api python',
    'openai-agents script',
  ];
  for (const name of remote) expect(recipe(name).text.includes(KEY), name).toBe(keyed);
  const hints = { none: '', bearer: 'apiBearerHint', insecure: 'apiInsecureHint' };
  for (const name of ['ondrelle-api base', 'claude-code config', 'codex-cli config', 'model-context-protocol http'])
    expect(recipe(name).hint, name).toMatch(new RegExp(`${hints[auth as keyof typeof hints]}$`));
});

test('an address that says more than where the backend is gives no recipe, and containers need none', () => {
  const keys = ((key: string) => key) as Translate;
  for (const address of ['', 'speech', 'ftp://a.example', 'https://ada:secret@a.example', 'https://a.example/?key=1'])
    for (const { slug } of integrationCatalogue) {
      const setup = integrationSetup(slug);
      if (setup?.recipes) expect(setup.recipes(address, keys) === null).toBe(!setup.capabilities.includes('selfHost'));
    }
  const { services } = parseYaml(recipesFor('')('docker compose').text) as { services: { kestrane: object } };
  expect(services.kestrane).toMatchObject({
    image: 'images.example/ondrelle:stable',
    ports: ['127.0.0.1:3900:3900'],
    environment: expect.arrayContaining([`${KEY}=\${${KEY}:?set a long random key}`]),
  });
});

test('the lines for the shell speak a text and write it down again', async () => {
  const speech = await startSpeech();
  const recipe = recipesFor(speech.url);
  const cwd = await folder();
  await run('bash', ['-c', recipe('ondrelle-api speech').text], { cwd });

  // A refusal is no success, and leaves the recording alone.
  const refused = recipe('ondrelle-api speech').text.replace('"default"', '"Nobody"');
  await expect(run('bash', ['-c', refused], { cwd })).rejects.toMatchObject({ code: 22 });
  const { stdout } = await run('bash', ['-c', recipe('ondrelle-api transcription').text], { cwd });
  expect(JSON.parse(stdout)).toEqual({ text: 'Hello from Ondrelle.' });
});

test('nothing in an address is run by the shell', async () => {
  const asked: (string | undefined)[] = [];
  const backend = createServer((request, response) => {
    asked.push(request.url);
    response.end();
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void backend.close());
  await new Promise((resolve) => backend.once('listening', resolve));
  const { port } = backend.address() as AddressInfo;
  const cwd = await folder();
  const path = `/[1-3]$(touch one);touch\${IFS}two;'&touch\${IFS}three&'`;
  const { text } = recipesFor(`http://127.0.0.1:${port}${path}`)('ondrelle-api speech');
  await run('bash', ['-c', text], { cwd });
  expect(asked).toEqual([expect.stringMatching(/touch.*three.*\/v1\/audio\/speech$/)]);
  expect(await readdir(cwd)).toEqual(expect.not.arrayContaining(['one', 'two', 'three']));
});
