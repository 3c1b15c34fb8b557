/*
 * Says where language models can be asked and whether the settings for such a place suffice. The
 * fixed HTTP servers and the agent programs read from a JSON list of names share one shape, and
 * transport tells them apart. Nothing is stored here: callers pass in the settings, which
 * LanguageModels lays over a provider's own base_url.
 */
import * as v from 'valibot';
import { isLoopback } from '#shared/utils/loopback.ts';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readSound, soundEntries } from '#shared/utils/stored.ts';
import type { LlmProvider } from '#shared/wire/language-models.ts';
import type { ProviderSettings } from '../state/choices.ts';
import { say, phrase } from '../texts.ts';
import type { ApplicationAddress } from './application.ts';

export interface Provider extends Pick<LlmProvider, 'id' | 'display_name' | 'local' | 'notes'> {
  transport: 'http' | 'cli';
  base_url?: string;
  needs_account?: true;
}

/**
 * An entry without base_url counts as not configured until the user has entered an address.
 */
const SERVERS: readonly Provider[] = [
  {
    id: 'local-server',
    display_name: phrase('Model server on this computer'),
    transport: 'http',
    local: true,
    notes: phrase('Any program that offers language models under an address of this computer.'),
    base_url: 'http://127.0.0.1:11434/v1',
  },
  {
    id: 'hosted',
    display_name: phrase('Hosted models'),
    transport: 'http',
    local: false,
    notes: phrase('Any service that speaks the chat interface most model servers share.'),
  },
  {
    id: 'hosted-account',
    display_name: phrase('Hosted models of an account'),
    transport: 'http',
    local: false,
    notes: phrase('For services whose address holds the number of your account. Write {account_id} in its place.'),
    needs_account: true,
  },
];

/**
 * The keys are also the names that agentProviders accepts, so its lookup of a display name can't
 * miss.
 */
const AGENT_NAMES: Readonly<Record<string, string>> = {
  codex: 'Codex',
  claude: 'Claude',
  opencode: 'OpenCode',
  pi: 'Pi',
};

/** The programs that the application has found on this computer. */
export interface Agents {
  providers: readonly Provider[];
  /** Only the application starts them, and it has them answer here. */
  lender: ApplicationAddress | undefined;
}

/**
 * LanguageModels takes the first match for an id, so a fixed server would win over an agent
 * program with the same one.
 */
export const listProviders = (agents: Agents): Provider[] => [...SERVERS, ...agents.providers];

/** Reads the list of their names. */
export const agentProviders = (names = '[]'): Provider[] =>
  readSound(soundEntries(v.picklist(Object.keys(AGENT_NAMES))), valueIn(names)).map((id) => ({
    id,
    display_name: AGENT_NAMES[id]!,
    transport: 'cli',
    local: true,
    notes: say('The program on this computer, with the sign-in that it has.'),
  }));

/** Keys and texts travel unencrypted only where the user allows it, or where they never leave this machine. */
export function isAllowed({ base_url = '', allow_plain_http }: ProviderSettings): boolean {
  // An empty or malformed address leaves protocol undefined, which ends in false instead of an
  // exception.
  const { protocol } = URL.canParse(base_url) ? new URL(base_url) : {};
  return protocol === 'https:' || (protocol === 'http:' && (allow_plain_http === true || isLoopback(base_url)));
}

/**
 * Encoding keeps the account within one part of the path: "a/b" becomes "a%2Fb".
 */
export const addressOf = ({ base_url = '', account_id = '' }: ProviderSettings): string =>
  base_url.replace('{account_id}', encodeURIComponent(account_id));

export function isConfigured({ transport, needs_account }: Provider, settings: ProviderSettings): boolean {
  if (transport === 'cli') return true;
  // With an address and a model but no account, "hosted" passes and "hosted-account" doesn't.
  return Boolean(settings.base_url && settings.model && (settings.account_id || !needs_account));
}
