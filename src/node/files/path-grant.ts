import { randomBytes } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';

/** What a path may be used for. One engine's folder is never taken for the folder of all models. */
const purpose = { kind: v.string(), scope: v.optional(v.string()) };
export const pathGrant = v.object({ token: v.string(), path: v.string(), ...purpose });
export type PathPurpose = Pick<v.InferOutput<typeof pathGrant>, keyof typeof purpose>;

/** In the speech backend's data folder, where nobody but its user can write. */
export const grantsIn = (dataDir: string): string => join(dataDir, '.path-authorizations');

/** Lets the speech backend use a path. Gives the token by which it is named. */
export async function grantPath(dataDir: string, path: string, { kind, scope }: PathPurpose): Promise<string> {
  const folder = grantsIn(dataDir);
  // Not the data folder itself: it is there, unless its drive has just been pulled out.
  await mkdir(folder, 0o700).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'EEXIST') throw error;
  });
  const token = randomBytes(32).toString('hex');
  const grant: v.InferOutput<typeof pathGrant> = { token, path, kind, scope };
  await writeFile(join(folder, `${token}.json`), JSON.stringify(grant), { flag: 'wx', mode: 0o600 });
  return token;
}
