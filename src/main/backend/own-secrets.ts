import { join } from 'node:path';
import { atMost } from '#node/at-most.ts';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import type { ShellKey } from '#shell/port.ts';
import { formsOfSecrets } from '#shared/utils/held-secrets.ts';
import { isSealed, openSecret } from '#shared/utils/kept-secret.ts';
import { soundValues } from '#shared/utils/stored.ts';
import type { BackendTarget } from './ask-backend.ts';
import { backendOnlySecrets } from './environment.ts';
import { inheritedSecrets } from './secret-variables.ts';

export interface SecretPlaces {
  backend: BackendTarget;
  /** Where the backend keeps its data. */
  dataDirectory: () => string;
  /** With which the backend seals what it stores. */
  backendKey: Pick<ShellKey, 'find'>;
  env: NodeJS.ProcessEnv;
}

/** Nobody waits longer for a keyring, which may be asking for a password. */
const KEY_MS = 1000;

/** What the application holds secret at this moment, in every form that it can have in a text. */
export async function findOwnSecrets({ backend, dataDirectory, backendKey, env }: SecretPlaces): Promise<string[]> {
  const session = backend.requestHeaders['Authorization']?.replace(/^Bearer /, '');
  const saved = await savedSecrets(dataDirectory(), backendKey);
  return formsOfSecrets([session ?? '', ...backendOnlySecrets(), ...inheritedSecrets(env), ...saved]);
}

/** The keys and passwords that a person has typed into the settings. */
async function savedSecrets(folder: string, backendKey: SecretPlaces['backendKey']): Promise<string[]> {
  try {
    const kept = Object.values(readJson(join(folder, 'secrets.json'), soundValues(v.string())) ?? {});
    const key = kept.some(isSealed) ? await findKey(backendKey) : undefined;
    const secrets = await Promise.all(kept.map((value) => openSecret(value, key)));
    return secrets.filter((secret) => secret !== undefined);
  } catch {
    // There are none, or none that can be read.
    return [];
  }
}

const findKey = (backendKey: SecretPlaces['backendKey']) => atMost(KEY_MS, backendKey.find()).catch(() => undefined);
