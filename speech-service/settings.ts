import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { pageOriginsOf } from './http/access.ts';
import type { AccountBridge } from './sync/cloud.ts';
import { dataDirectorySetting } from '#shared/utils/data-directory-setting.ts';

/** What the environment decides for one run of the service. */
export interface Settings {
  port: number;
  dataDir: string;
  modelsDir: string;
  /** Of all web pages only these may call. */
  pageOrigins: readonly string[];
  /** Where the page's files lie, for other devices. */
  pageFolder: string | undefined;
  /** Of the server that the page comes from while somebody works on it. */
  pagePort: number | undefined;
  /** Where the application lends the account's passes for the cloud. */
  accountBridge: AccountBridge | undefined;
  /** Hard cases that a test asked for; without it there is no control address. */
  control: string | undefined;
}

export function readSettings(env: NodeJS.ProcessEnv): Settings {
  const port = Number(env['KESTRANE_PORT']?.trim() || 3900);
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new Error('KESTRANE_PORT must be a port number');
  const dataDir = resolve(
    env['KESTRANE_DATA_DIR']?.trim() || savedDataDir(env['KESTRANE_ENV_FILE']) || join(homedir(), '.ondrelle-speech'),
  );
  return {
    port,
    dataDir,
    modelsDir: resolve(env['KESTRANE_CACHE_DIR']?.trim() || join(dataDir, 'models')),
    pageOrigins: pageOriginsOf(env['KESTRANE_UI_PORT']?.trim()),
    pageFolder: env['KESTRANE_FRONTEND_DIST']?.trim() || undefined,
    pagePort: Number(env['KESTRANE_UI_PORT']) || undefined,
    accountBridge: bridgeOf(env['ONDRELLE_ACCOUNT_BRIDGE_URL'], env['ONDRELLE_ACCOUNT_BRIDGE_TOKEN']),
    control: env['KESTRANE_SPEECH_CONTROL'],
  };
}

const bridgeOf = (url: string | undefined, token: string | undefined): AccountBridge | undefined =>
  url && token ? { url, token } : undefined;

/** The application writes the folder here after the user has moved the data. */
function savedDataDir(envFile: string | undefined) {
  if (!envFile) return undefined;
  try {
    return dataDirectorySetting(readFileSync(envFile, 'utf8'))?.trim();
  } catch {
    return undefined;
  }
}
