import { randomUUID } from 'node:crypto';
import { lstat, mkdir, readdir, rm, rmdir, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import * as v from 'valibot';
import { hasIdentity, identity, identityOf, stableDirectoryIdentity } from '#main/files/folder-identity.ts';
import { exists } from '#main/files/paths.ts';
import { DIRECTORY_RENAME, renameWithRetry } from '#node/files/rename-with-retry.ts';
import { flushFolder } from '#node/files/replace-whole.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import { growing } from '#shared/utils/stored.ts';
import { notTheSame } from './copy-file.ts';
import { copyTree, type CopyWatch } from './copy-tree.ts';
import { contentOf, fingerprint, manifest, type ManifestEntry } from './manifest.ts';
import { assertLinksLead, withMovedLinks } from './moved-links.ts';

/**
 * What a move makes at its destination. It is noted on the disk before it is made, so that whoever finds a move that
 * was cut short removes exactly this.
 */
export const keptDestination = growing({
  target: v.string(),
  /** Everything is copied into this hidden folder first. Its name is its proof: nobody else would make it. */
  staging: v.string(),
  /** Of the folder that holds the hidden one: another one is in its place while a drive isn't connected. */
  place: identity,
  /** Of the target folder, as soon as there is one. */
  folder: v.optional(identity),
  /** What goes from the hidden folder to its place: the folder itself, or all that is in it when the target existed. */
  parts: v.array(growing({ from: v.string(), to: v.string(), identity })),
});
export type Destination = v.InferOutput<typeof keptDestination>;

export async function planDestination(target: string): Promise<Destination> {
  const staged = `.ondrelle-moving-${randomUUID()}`;
  if (!(await exists(target))) {
    const parent = dirname(target);
    return {
      target,
      staging: join(parent, `.${basename(target)}${staged}`),
      place: await identityOf(parent),
      parts: [],
    };
  }
  const folder = await stableDirectoryIdentity(target);
  return { target, staging: join(target, staged), place: folder, folder, parts: [] };
}

/** Copies the source to its destination, where nothing appears before all of it is there and proved to be the same. */
export async function prepareDataRelocation(
  source: string,
  destination: Destination,
  watch: CopyWatch & { note: (destination: Destination) => Promise<void> },
): Promise<{ copied: readonly ManifestEntry[]; fingerprints: { source: string; copy: string } }> {
  const { target, staging } = destination;
  await watch.note(destination);
  await mkdir(staging, { mode: 0o700 });
  const identity = await stableDirectoryIdentity(staging);
  const copied = await manifest(source);
  const expected = await withMovedLinks(copied, source);
  await copyTree(source, staging, expected, watch);
  const made = await manifest(staging);
  const fingerprints = { source: fingerprint(copied), copy: fingerprint(made) };
  if (contentOf(made) !== contentOf(expected)) throw notTheSame();
  await assertLinksLead(copied, source, staging);
  if (fingerprint(await manifest(source)) !== fingerprints.source) throw notTheSame();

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
  return { copied, fingerprints };
}

/** Throws when another folder has taken the destination's place. */
export async function assertUnchanged({ target, folder }: Destination): Promise<void> {
  if (!folder || !(await hasIdentity(target, folder))) throw targetChanged();
}

/** Throws unless a file can be made there and reaches the disk. */
export async function proveWritable(folder: string): Promise<void> {
  const file = join(folder, `.ondrelle-written-${randomUUID()}`);
  try {
    await writeFile(file, 'written', { flag: 'wx', flush: true });
  } finally {
    await rm(file, { force: true });
  }
}

/** `away`: its drive isn't connected. `left`: something is there that was not there before the move. */
export type CopyFate = 'removed' | 'left' | 'away';

/** Removes what the move has made, and nothing else. `started`: so was the backend, and has written there. */
export async function removeCopy(
  { target, staging, place, folder, parts }: Destination,
  { started = false } = {},
): Promise<CopyFate> {
  if (!(await hasIdentity(dirname(staging), place))) return 'away';
  await remove(staging);
  const made = parts.find(({ to }) => to === target);
  if (made) {
    if (await hasIdentity(target, made.identity)) await remove(target);
    return (await exists(target)) ? 'left' : 'removed';
  }
  // A new folder that never came to its place.
  if (!folder) return 'removed';
  for (const { to, identity } of parts) if (await hasIdentity(to, identity)) await remove(to);
  // The backend writes files anew, and a database keeps others beside its own. A folder with something in it is not its.
  const rewritten = started ? parts.flatMap(({ to }) => [to, ...DATABASE_FILES.map((end) => to + end)]) : [];
  for (const path of rewritten) {
    if (!(await exists(path))) continue;
    if ((await lstat(path)).isDirectory()) await rmdir(path).catch(() => {});
    else await remove(path);
  }
  return (await readdir(target)).length === 0 ? 'removed' : 'left';
}

const DATABASE_FILES = ['-wal', '-shm', '-journal'];
const targetChanged = () => refusal('target_changed');
const remove = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 2 });
