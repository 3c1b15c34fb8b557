import { randomBytes } from 'node:crypto';
import { mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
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
    const { mtimeMs } = await stat(file);
    if (Date.now() - mtimeMs > VALID_MS) return undefined;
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
