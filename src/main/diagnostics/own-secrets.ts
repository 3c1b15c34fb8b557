import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inheritedSecrets } from '#main/agents/processes/environment.ts';
import type { BackendTarget } from '#main/backend/backend-link.ts';
import { backendOnlySecrets } from '#main/backend/environment.ts';
import { formsOfSecrets } from '#shared/utils/held-secrets.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';

export interface SecretPlaces {
  backend: BackendTarget;
  /** Where the backend keeps its data. */
  dataDirectory: () => string;
  env: NodeJS.ProcessEnv;
}

/** What the application holds secret at this moment, in every form that it can have in a text. */
export async function findOwnSecrets({ backend, dataDirectory, env }: SecretPlaces): Promise<string[]> {
  const session = backend.requestHeaders['Authorization']?.replace(/^Bearer /, '');
  const saved = await savedSecrets(dataDirectory());
  return formsOfSecrets([session ?? '', ...backendOnlySecrets(), ...inheritedSecrets(env), ...saved]);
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
