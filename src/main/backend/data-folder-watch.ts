import { untilGone } from '#main/files/folder-gone.ts';
import { stableDirectoryIdentity } from '#main/files/folder-identity.ts';
import { canonical } from '#main/files/paths.ts';
import { loseData } from './data-folder-loss.ts';
import type { BackendSupervisor } from './supervisor.ts';
import { pause } from './timing.ts';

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
  const identity = await stableDirectoryIdentity(folder).catch(() => undefined);
  await supervisor.knownFolder.confirm(used, identity ?? '').catch(({ message }: Error) => {
    supervisor.log.note(`Where the data lies could not be noted for the next start: ${message}`, 'err');
  });
  const isGone = await untilGone(folder, identity, () => pause(supervisionPoll, attempt));
  if (isGone && !attempt.aborted) await loseData(supervisor, used);
}
