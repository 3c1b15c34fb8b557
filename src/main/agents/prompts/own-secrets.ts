import type { BackendTarget } from '#main/backend/backend-link.ts';
import { backendOnlySecrets } from '#main/backend/environment.ts';
import { inheritedSecrets } from '#main/agents/processes/environment.ts';
import { REDACTED } from '#shared/utils/scrub.ts';

/** Anything shorter may be a word of the text. */
const LEAST = 8;

/**
 * Takes the secrets out that the application holds at this moment, whatever they look like. Prompts go to a program of
 * somebody else, and to its maker.
 */
export function withoutOwnSecrets(text: string, backend: BackendTarget, env: NodeJS.ProcessEnv): string {
  const session = backend.requestHeaders['Authorization']?.replace(/^Bearer /, '');
  const held = [session ?? '', ...backendOnlySecrets(), ...inheritedSecrets(env)];
  return held.filter(({ length }) => length >= LEAST).reduce((clean, one) => clean.replaceAll(one, REDACTED), text);
}
