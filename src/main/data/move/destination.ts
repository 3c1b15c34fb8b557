import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, rmdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { DIRECTORY_RENAME, renameWithRetry } from '#main/files/rename-with-retry.ts';
import { exists } from '../paths.ts';
import { notTheSame } from './copy-file.ts';
import { copyTree, type CopyWatch } from './copy-tree.ts';
import { flushFolder } from './flush.ts';
import { hasIdentity, identityOf, stableDirectoryIdentity, type Identity } from './folder-identity.ts';
import { contentOf, fingerprint, manifest, type ManifestEntry } from './manifest.ts';

/**
 * What a move makes at its destination. It is noted on the disk before it is made, so that whoever finds a move that
 * was cut short removes exactly this.
 */
export interface Destination {
  target: string;
  /** Everything is copied into this hidden folder first. Its name is its proof: nobody else would make it. */
  staging: string;
  /** Of the target folder, as soon as there is one. */
  folder?: Identity;
  /** What goes from the hidden folder to its place: the folder itself, or all that is in it when the target existed. */
  parts: { from: string; to: string; identity: Identity }[];
  /** The backend was started there, so that what it writes is there too. */
  inUse?: boolean;
}

export async function planDestination(target: string): Promise<Destination> {
  const staged = `.ondrelle-moving-${randomUUID()}`;
  if (!(await exists(target))) {
    return { target, staging: join(dirname(target), `.${basename(target)}${staged}`), parts: [] };
  }
  return { target, staging: join(target, staged), folder: await stableDirectoryIdentity(target), parts: [] };
}

/** Copies the source to its destination, where nothing appears before all of it is there and proved to be the same. */
export async function prepareDataRelocation(
  source: string,
  destination: Destination,
  watch: CopyWatch & { note: (destination: Destination) => Promise<void> },
): Promise<ManifestEntry[]> {
  const { target, staging } = destination;
  await watch.note(destination);
  await mkdir(staging, { mode: 0o700 });
  const identity = await stableDirectoryIdentity(staging);
  const copied = await manifest(source);
  await copyTree(source, staging, copied, watch);
  if (contentOf(await manifest(staging)) !== contentOf(copied)) throw notTheSame();
  if (fingerprint(await manifest(source)) !== fingerprint(copied)) throw notTheSame();

  const existed = destination.folder !== undefined;
  const parts = existed
    ? await Promise.all(
        (await readdir(staging)).map(async (name) => {
          const from = join(staging, name);
          return { from, to: join(target, name), identity: await identityOf(from) };
        }),
      )
    : [{ from: staging, to: target, identity }];
  const ready = { ...destination, folder: destination.folder ?? identity, parts };
  await watch.note(ready);
  if (existed) await assertUnchanged(ready);
  // An empty folder that somebody has made there meanwhile is in the way; with something in it, it stays.
  else if (await exists(target)) await rmdir(target).catch(() => Promise.reject(targetChanged()));
  for (const { from, to } of parts) {
    if (await exists(to)) throw targetChanged();
    await renameWithRetry(from, to, DIRECTORY_RENAME);
  }
  if (existed) await rmdir(staging);
  await flushFolder(existed ? target : dirname(target));
  return copied;
}

/** Throws when another folder has taken the destination's place. */
export async function assertUnchanged({ target, folder }: Destination): Promise<void> {
  if (!folder || !(await hasIdentity(target, folder))) throw targetChanged();
}

/**
 * Removes what the move has made, and nothing else. False: something is left there that was not there before, or the
 * folder is another one now.
 */
export async function removeCopy({ target, staging, folder, parts, inUse = false }: Destination): Promise<boolean> {
  await remove(staging);
  const made = parts.find(({ to }) => to === target);
  if (made) {
    if (await hasIdentity(target, made.identity)) await remove(target);
    return !(await exists(target));
  }
  // A new folder that never came to its place.
  if (!folder) return true;
  if (!(await hasIdentity(target, folder))) return false;
  for (const { to, identity } of parts) if (await hasIdentity(to, identity)) await remove(to);
  // The backend writes files anew, and others beside them with longer names. A folder with something in it is not its.
  for (const entry of inUse ? await readdir(target, { withFileTypes: true }) : []) {
    if (!parts.some(({ to }) => entry.name.startsWith(basename(to)))) continue;
    const path = join(target, entry.name);
    if (entry.isDirectory()) await rmdir(path).catch(() => {});
    else await remove(path);
  }
  return (await readdir(target)).length === 0;
}

const targetChanged = () => new Error('target_changed');
const remove = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 2 });
