import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { grantsIn, pathGrant, type PathPurpose } from '#node/files/path-grant.ts';
import { readJson } from '#node/files/read-json.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

const VALID_MS = 600_000;
const refused = () => new Refusal(403, say('This choice is no longer valid. Choose again'));

/** The path that the user picked in a dialog of the application: each grant counts once, and only for its purpose. */
export async function redeem(dataDir: string, token: string, { kind, scope }: PathPurpose): Promise<string> {
  if (!/^[\da-f]{64}$/.test(token)) throw refused();
  const file = join(grantsIn(dataDir), `${token}.json`);
  const isValid = await isOld(file).then(
    (old) => !old,
    () => false,
  );
  const given = isValid ? readJson(file, pathGrant) : undefined;
  await rm(file, { force: true });
  if (given?.token !== token || given.kind !== kind || given.scope !== scope) throw refused();
  return given.path;
}

/** Many a choice is never put to use. Whoever has just chosen loses nothing by a restart. */
export async function clearOldGrants(dataDir: string) {
  const names = await readdir(grantsIn(dataDir)).catch(() => []);
  for (const file of names.map((name) => join(grantsIn(dataDir), name)))
    if (await isOld(file)) await rm(file, { force: true });
}

const isOld = async (file: string) => Date.now() - (await stat(file)).mtimeMs > VALID_MS;
