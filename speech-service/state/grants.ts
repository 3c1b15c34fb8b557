import { randomBytes } from 'node:crypto';
import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Refusal } from '../refusal.ts';

/** What a path may be used for. One engine's folder is never taken for the folder of all models. */
interface Purpose {
  kind: string;
  scope?: string;
}

const VALID_MS = 600_000;
const folderIn = (dataDir: string) => join(dataDir, '.path-authorizations');
const refused = () => new Refusal(403, 'This choice is no longer valid. Choose again');

/** The path that the user picked in a dialog of the application: each grant counts once, and only for its purpose. */
export async function redeem(dataDir: string, token: string, { kind, scope }: Purpose): Promise<string> {
  if (!/^[\da-f]{64}$/.test(token)) throw refused();
  const file = join(folderIn(dataDir), `${token}.json`);
  const grant = await read(file);
  await rm(file, { force: true });
  if (grant?.token !== token || grant.kind !== kind || grant.scope !== scope || typeof grant.path !== 'string')
    throw refused();
  return grant.path;
}

async function read(file: string) {
  try {
    if (await isOld(file)) return undefined;
    return JSON.parse(await readFile(file, 'utf8')) as {
      token?: unknown;
      kind?: unknown;
      scope?: unknown;
      path?: unknown;
    };
  } catch {
    return undefined;
  }
}

/** Many a choice is never put to use. Whoever has just chosen loses nothing by a restart. */
export async function clearOldGrants(dataDir: string) {
  const names = await readdir(folderIn(dataDir)).catch(() => []);
  for (const file of names.map((name) => join(folderIn(dataDir), name)))
    if (await isOld(file)) await rm(file, { force: true });
}

const isOld = async (file: string) => Date.now() - (await stat(file)).mtimeMs > VALID_MS;

/** Lets one of the folders be used that were found inside a granted one. */
export async function grant(dataDir: string, path: string, purpose: Purpose): Promise<string> {
  const token = randomBytes(32).toString('hex');
  await mkdir(folderIn(dataDir), { recursive: true, mode: 0o700 });
  await writeFile(join(folderIn(dataDir), `${token}.json`), JSON.stringify({ token, path, ...purpose }), {
    flag: 'wx',
    mode: 0o600,
  });
  return token;
}
