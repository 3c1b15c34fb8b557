/*
 * Writes what agents and their tool servers need to reach the bridge of one run, into a private
 * folder made for that run. Address and headers stand in the context file alone; the MCP and
 * OpenCode configurations carry only its path, in an environment variable. The prompt file comes
 * later, through `writePrompt`. Whoever receives the result has to call `remove`, but when one of
 * the first three files can't be written the folder is removed here and the error passed on.
 */
import { chmod, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { makePrivateFolder, removePrivateFolder, REPAIR_FILES } from '../private-folders.ts';
import type { RepairMode } from './api-bridge.ts';

/** Names the run's `context.json` to whatever works for it. */
export const CONTEXT_VARIABLE = 'ONDRELLE_REPAIR_CONTEXT_FILE';
export const OPENCODE_SCHEMA = 'https://opencode.ai/config.json';

/** `context.json`: how the bridge is reached. */
export const repairContext = v.object({ baseUrl: v.string(), headers: v.record(v.string(), v.string()) });
type RepairContext = v.InferOutput<typeof repairContext>;

interface Contents extends RepairContext {
  mode: RepairMode;
  tempRoot: string;
  toolServer: readonly [program: string, script: string];
  /**
   * True refuses OpenCode's tools except those named `ondrelle_*`, in either mode.
   */
  toolsOnly: boolean;
}

export interface BridgeFiles {
  readonly paths: { folder: string; context: string; mcp: string; openCode: string; prompt: string };
  /** For a program that takes its prompt from a file. */
  writePrompt: (text: string) => Promise<void>;
  remove(): Promise<void>;
}

/** What agents and their tools read to find the bridge, for this user's eyes only. */
export async function makeBridgeFiles(contents: Contents): Promise<BridgeFiles> {
  const folder = await makePrivateFolder(contents.tempRoot, 'repair-api');
  const paths = {
    folder,
    context: join(folder, REPAIR_FILES.context),
    mcp: join(folder, REPAIR_FILES.mcp),
    openCode: join(folder, REPAIR_FILES.openCode),
    prompt: join(folder, REPAIR_FILES.prompt),
  };
  const remove = () => removePrivateFolder(folder, 'repair-api');
  try {
    await writeJson(paths.context, contextOf(contents));
    await writeJson(paths.mcp, mcpConfig(contents, paths.context));
    await writeJson(paths.openCode, openCodeConfig(contents, paths.context));
  } catch (error) {
    await remove();
    throw error;
  }
  return { paths, remove, writePrompt: (text) => writePrivate(paths.prompt, text) };
}

const writeJson = (path: string, value: unknown) => writePrivate(path, JSON.stringify(value, null, 2));
async function writePrivate(path: string, text: string): Promise<void> {
  // `wx` fails if the path exists, so nothing already there is overwritten, and a second
  // `writePrompt` rejects.
  await writeFile(path, text, { flag: 'wx', mode: 0o600 });
  // The umask may have narrowed the mode given at creation. Where modes can't be changed, the file
  // is kept all the same.
  await chmod(path, 0o600).catch(() => {});
}

const contextOf = ({ baseUrl, headers, mode }: Contents) => ({
  schemaVersion: 1,
  baseUrl,
  headers,
  mode,
  lifetime: 'This capability expires when the repair run stops.',
  hostControls: {
    status: { method: 'GET', path: '/__ondrelle/status' },
    restartBackend: { method: 'POST', path: '/__ondrelle/backend/restart' },
    setupRuntime: { method: 'POST', path: '/__ondrelle/backend/setup-runtime' },
    note: 'These controls also work while the backend is unavailable. A clean reinstall is not offered to agents.',
  },
});

/**
 * Program and script are split here because this format wants `args` apart; OpenCode takes both as
 * one array.
 */
const mcpConfig = ({ toolServer: [command, script] }: Contents, context: string) => ({
  mcpServers: {
    ondrelle: { type: 'stdio', command, args: [script], env: { [CONTEXT_VARIABLE]: context } },
  },
});

/**
 * Without `toolsOnly`, "diagnose" refuses edits and shell commands, while "fix" spreads `false`,
 * which adds no `permission` key.
 */
const openCodeConfig = ({ toolServer, toolsOnly, mode }: Contents, context: string) => ({
  $schema: OPENCODE_SCHEMA,
  ...(toolsOnly
    ? { permission: { '*': 'deny', 'ondrelle_*': 'allow' } }
    : mode === 'diagnose' && { permission: { edit: 'deny', bash: 'deny' } }),
  mcp: {
    ondrelle: { type: 'local', command: toolServer, enabled: true, environment: { [CONTEXT_VARIABLE]: context } },
  },
});
