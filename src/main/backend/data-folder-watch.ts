import { readdir } from 'node:fs/promises';
import { hasIdentity, stableDirectoryIdentity, type Identity } from '#main/files/folder-identity.ts';
import { canonical } from '#main/files/paths.ts';
import { loseData } from './data-folder-loss.ts';
import type { BackendSupervisor } from './supervisor.ts';
import { pause } from './timing.ts';

/** A network folder may be gone for a moment. */
const MISSES_BEFORE_ACTING = 2;

/**
 * Ends a backend whose data folder goes while it runs, as with a drive that is pulled: it would show an empty library, and
 * begin a new one in its place.
 */
export async function watchDataFolder(
  supervisor: BackendSupervisor,
  used: string,
  attempt: AbortSignal,
): Promise<void> {
  const { supervisionPoll } = supervisor.timing;
  // Of a link that leads to a drive, the link stays.
  let folder = await canonical(used);
  while (folder === null) {
    // The backend makes its first one itself.
    if (!(await pause(supervisionPoll, attempt))) return;
    folder = await canonical(used);
  }
  // Some disks can't tell a folder from another one in its place.
  const identity = await stableDirectoryIdentity(folder).catch(() => undefined);
  await supervisor.knownFolder.confirm(used, identity ?? '').catch(({ message }: Error) => {
    supervisor.log.note(`Where the data lies could not be noted for the next start: ${message}`, 'err');
  });
  let misses = 0;
  while (misses < MISSES_BEFORE_ACTING) {
    if (!(await pause(supervisionPoll, attempt))) return;
    misses = (await isThere(folder, identity)) ? 0 : misses + 1;
  }
  if (!attempt.aborted) await loseData(supervisor, used);
}

async function isThere(folder: string, identity: Identity | undefined): Promise<boolean> {
  if (identity !== undefined) return await hasIdentity(folder, identity);
  return (await readdir(folder).catch(() => [])).length > 0;
}
