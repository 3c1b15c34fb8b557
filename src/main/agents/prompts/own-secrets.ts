import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inheritedSecrets } from '#main/agents/processes/environment.ts';
import type { BackendTarget } from '#main/backend/backend-link.ts';
import { backendOnlySecrets } from '#main/backend/environment.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';
import { secretIn } from '#shared/utils/proxy-password.ts';
import { REDACTED } from '#shared/utils/scrub.ts';

/** Anything shorter may be a word of the text. */
const LEAST = 8;

export interface SecretPlaces {
  backend: BackendTarget;
  /** Where the backend keeps its data. */
  dataDirectory: () => string;
  env: NodeJS.ProcessEnv;
}

/**
 * Takes the secrets out that the application holds at this moment, whatever they look like. Prompts go to a program of
 * somebody else, and to its maker.
 */
export async function findOwnSecrets({ backend, dataDirectory, env }: SecretPlaces): Promise<(text: string) => string> {
  const session = backend.requestHeaders['Authorization']?.replace(/^Bearer /, '');
  const saved = await savedSecrets(dataDirectory());
  const secrets = [session ?? '', ...backendOnlySecrets(), ...inheritedSecrets(env), ...saved];
  const held = [...new Set(secrets.flatMap((secret) => [secret, ...passwordsIn(secret)]).flatMap(quotedForms))]
    .filter(({ length }) => length >= LEAST)
    // One may be a part of another.
    .toSorted((one, other) => other.length - one.length);
  return (text) => held.reduce((clean, secret) => clean.replaceAll(secret, REDACTED), text);
}

/** Of an address that signs in: programs tell of its password alone, also as it was before it became part of one. */
function passwordsIn(secret: string): string[] {
  const password = secretIn(secret);
  try {
    return [password, decodeURIComponent(password)];
  } catch {
    return [password];
  }
}

/** As it is, as part of a JSON text, and as part of one that was logged as JSON. */
function quotedForms(secret: string): string[] {
  const quoted = JSON.stringify(secret).slice(1, -1);
  return [secret, quoted, JSON.stringify(quoted).slice(1, -1)];
}

/** The keys and passwords that a person has typed into the settings. */
async function savedSecrets(folder: string): Promise<string[]> {
  try {
    const saved = fieldsOf(JSON.parse(await readFile(join(folder, 'secrets.json'), 'utf8')));
    return Object.values(saved).filter((value) => typeof value === 'string');
  } catch {
    // There are none, or none that can be read.
    return [];
  }
}
