import { PROVIDER_KEYS } from '#shared/wire/translation-providers.ts';

/** Lent to the speech backend alone. Whoever holds one of these can run agents or act for the account. */
const BACKEND_ONLY = [
  'ONDRELLE_LLM_AGENT_URL',
  'ONDRELLE_LLM_AGENT_TOKEN',
  'ONDRELLE_ACCOUNT_BRIDGE_URL',
  'ONDRELLE_ACCOUNT_BRIDGE_TOKEN',
];
/**
 * Keys that the application itself works with. Those of model providers stay: they are how an agent's program signs in
 * to its own.
 */
const OWN_KEYS = ['HF_TOKEN', 'HUGGING_FACE_HUB_TOKEN', ...PROVIDER_KEYS];
const OWN_SECRET = /^(?:ONDRELLE|KESTRANE)_.*(?:TOKEN|KEY|SECRET|PASSWORD|PIN|SESSION)/;

export function isOwnSecret(name: string): boolean {
  const known = name.toUpperCase();
  return BACKEND_ONLY.includes(known) || OWN_KEYS.includes(known) || OWN_SECRET.test(known);
}

/** The secrets of the application that it was started with itself. */
export const inheritedSecrets = (env: NodeJS.ProcessEnv): string[] =>
  Object.entries(env).flatMap(([name, value]) => (value && isOwnSecret(name) ? [value] : []));
