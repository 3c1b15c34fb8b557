import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { agentEnvironment } from '#main/agents/processes/environment.ts';
import { locate } from '#main/agents/processes/locate.ts';

async function programs(platform: NodeJS.Platform, files: Record<string, string>) {
  const root = await mkdtemp(join(tmpdir(), 'agents-locate-'));
  onTestFinished(() => rm(root, { recursive: true }));
  for (const [name, text] of Object.entries(files)) {
    await mkdir(dirname(join(root, name)), { recursive: true });
    await writeFile(join(root, name), text, { mode: 0o755 });
  }
  const path = [join(root, 'one'), join(root, 'two')].join(platform === 'win32' ? ';' : ':');
  const found = await locate('codex', { env: { PATH: path }, platform, home: join(root, 'home') });
  return found && [found.executable, ...found.prefix].map((part) => part.replace(`${root}/`, ''));
}

/** As the usual package manager writes it: it looks for an interpreter of its own first. */
const LAUNCHER = `@ECHO off
IF EXIST "%dp0%\\node.exe" (
  SET "_prog=%dp0%\\node.exe"
)
"%_prog%"  "%dp0%\\modules\\codex.js" %*
`;

test('the program of the search path is found, and on Windows what its launcher starts', async () => {
  expect(await programs('linux', { 'two/codex': 'program' })).toEqual(['two/codex']);
  expect(await programs('linux', { 'one/other': 'program' })).toBeUndefined();
  expect(await programs('linux', { 'home/.local/bin/codex': 'program' })).toEqual(['home/.local/bin/codex']);
  const launcher = { 'one/codex': 'for another shell', 'one/codex.cmd': LAUNCHER };
  expect(await programs('win32', { ...launcher, 'two/codex.exe': 'program' })).toEqual(['two/codex.exe']);
  expect(await programs('win32', { ...launcher, 'one/node.exe': 'node', 'one/modules/codex.js': 'script' })).toEqual([
    process.execPath,
    'one/modules/codex.js',
  ]);
  expect(await programs('win32', launcher)).toBeUndefined();
});

test('an agent finds its own login in the environment, and no secret of the application', async () => {
  const env = {
    PATH: '/own',
    OPENAI_API_KEY: 'its own login',
    KESTRANE_PORT: '3900',
    HF_TOKEN: 'secret',
    DEEPL_API_KEY: 'secret',
    KESTRANE_API_KEY: 'secret',
    ONDRELLE_ACCOUNT_BRIDGE_URL: 'secret',
    ONDRELLE_LLM_AGENT_TOKEN: 'secret',
  };
  const extras = { NO_COLOR: '1', ONDRELLE_ACCOUNT_BRIDGE_TOKEN: 'secret' };
  const given = await agentEnvironment({ env, platform: 'linux', home: '/home/me' }, extras);
  expect(given).toMatchObject({ OPENAI_API_KEY: 'its own login', KESTRANE_PORT: '3900', NO_COLOR: '1' });
  expect(given['PATH']).toMatch(/^\/own:/);
  expect(Object.values(given)).not.toContain('secret');
});
