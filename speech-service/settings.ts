import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { pageOriginsOf } from './http/access.ts';
import type { ApplicationAddress } from './outside/application.ts';
import { agentProviders, type Agents } from './outside/providers.ts';
import { readSetting } from '#shared/utils/shared-settings.ts';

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
  accountBridge: ApplicationAddress | undefined;
  /** Where it lends the key for what is secret. */
  keyLender: ApplicationAddress | undefined;
  /** Where it notes its own failures. */
  errorJournal: string | undefined;
  /** Where it notes which programs got the words of dictations. */
  deliveryJournal: string | undefined;
  /** Programs on this computer that answer as language models do. */
  agents: Agents;
  /** Where phone calls are ordered, and the port where the provider's requests about them arrive. */
  telephony: { address: string; port: number };
  /** Hard cases that a test asked for; without it there is no control address. */
  control: string | undefined;
}

export function readSettings(env: NodeJS.ProcessEnv): Settings {
  const dataDir = resolve(
    env['KESTRANE_DATA_DIR']?.trim() || savedDataDir(env['KESTRANE_ENV_FILE']) || join(homedir(), '.ondrelle-speech'),
  );
  return {
    port: readPort('KESTRANE_PORT', env, 3900),
    dataDir,
    modelsDir: resolve(env['KESTRANE_CACHE_DIR']?.trim() || join(dataDir, 'models')),
    pageOrigins: pageOriginsOf(env['KESTRANE_UI_PORT']?.trim()),
    pageFolder: env['KESTRANE_FRONTEND_DIST']?.trim() || undefined,
    pagePort: Number(env['KESTRANE_UI_PORT']) || undefined,
    accountBridge: addressOf(env['ONDRELLE_ACCOUNT_BRIDGE_URL'], env['ONDRELLE_ACCOUNT_BRIDGE_TOKEN']),
    keyLender: addressOf(env['ONDRELLE_SECRETS_BRIDGE_URL'], env['ONDRELLE_SECRETS_BRIDGE_TOKEN']),
    errorJournal: env['ONDRELLE_ERROR_JOURNAL'],
    deliveryJournal: env['ONDRELLE_DELIVERY_JOURNAL'],
    agents: {
      providers: agentProviders(env['ONDRELLE_LLM_AGENTS']),
      lender: addressOf(env['ONDRELLE_LLM_AGENT_URL'], env['ONDRELLE_LLM_AGENT_TOKEN']),
    },
    telephony: {
      address: telephonyAddress(env),
      port: readPort('KESTRANE_CALLS_PORT', env, 3950),
    },
    control: env['KESTRANE_SPEECH_CONTROL'],
  };
}

function readPort(name: string, env: NodeJS.ProcessEnv, usual: number) {
  const port = Number(env[name]?.trim() || usual);
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new Error(`${name} must be a port number`);
  return port;
}

/** A service under test never rings anybody, whatever its environment lacks. */
function telephonyAddress(env: NodeJS.ProcessEnv) {
  const address = env['KESTRANE_TELEPHONY_URL']?.trim();
  if (address) return address;
  return env['KESTRANE_SPEECH_CONTROL'] === undefined ? 'https://api.twilio.com' : 'http://127.0.0.1:9';
}

const addressOf = (url: string | undefined, token: string | undefined): ApplicationAddress | undefined =>
  url && token ? { url, token } : undefined;

/** The application writes the folder here after the user has moved the data. */
function savedDataDir(envFile: string | undefined) {
  if (!envFile) return undefined;
  try {
    return readSetting(readFileSync(envFile, 'utf8'), 'KESTRANE_DATA_DIR')?.trim();
  } catch {
    return undefined;
  }
}
