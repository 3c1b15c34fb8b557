import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { grantsIn, type PathPurpose } from '#node/files/path-grant.ts';
import { Refusal } from '../refusal.ts';

const VALID_MS = 600_000;
const refused = () => new Refusal(403, 'This choice is no longer valid. Choose again');

/** The path that the user picked in a dialog of the application: each grant counts once, and only for its purpose. */
export async function redeem(dataDir: string, token: string, { kind, scope }: PathPurpose): Promise<string> {
  if (!/^[\da-f]{64}$/.test(token)) throw refused();
  const file = join(grantsIn(dataDir), `${token}.json`);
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
  const names = await readdir(grantsIn(dataDir)).catch(() => []);
  for (const file of names.map((name) => join(grantsIn(dataDir), name)))
    if (await isOld(file)) await rm(file, { force: true });
}

const isOld = async (file: string) => Date.now() - (await stat(file)).mtimeMs > VALID_MS;
