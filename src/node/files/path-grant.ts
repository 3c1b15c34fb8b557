import { randomBytes } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** What a path may be used for. One engine's folder is never taken for the folder of all models. */
export interface PathPurpose {
  kind: string;
  scope?: string | undefined;
}

/** In the speech backend's data folder, where nobody but its user can write. */
export const grantsIn = (dataDir: string): string => join(dataDir, '.path-authorizations');

/** Lets the speech backend use a path. Gives the token by which it is named. */
export async function grantPath(dataDir: string, path: string, purpose: PathPurpose): Promise<string> {
  const folder = grantsIn(dataDir);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const token = randomBytes(32).toString('hex');
  await writeFile(join(folder, `${token}.json`), JSON.stringify({ token, path, ...purpose }), {
    flag: 'wx',
    mode: 0o600,
  });
  return token;
}
