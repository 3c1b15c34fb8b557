import { randomUUID } from 'node:crypto';
import { rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { hasIdentity, type Identity } from '#main/files/folder-identity.ts';
import { exists } from '#main/files/paths.ts';
import { DIRECTORY_RENAME, renameWithRetry } from '#node/files/rename-with-retry.ts';
import { fingerprint, manifest } from './manifest.ts';
import type { MovedAway, MoveNote } from './move-note.ts';
import { recordPreviousVoicesRoot } from './previous-voices.ts';

/** `copied`: the fingerprint of what has been copied. */
export const movedAway = (source: string, copied: string, target: string, folder: Identity): MovedAway => ({
  phase: 'moved',
  source,
  target,
  folder,
  old: join(dirname(source), `.${basename(source)}.ondrelle-moved-${randomUUID()}`),
  copied,
});

/** `changed`: something was written there after it was copied. */
export type SourceFate = 'removed' | 'changed' | 'stays';

/** Removes the old folder, unless it holds something newer or the new one is not there. What stays keeps its name. */
export async function removeSource(moved: MovedAway, note: MoveNote): Promise<SourceFate> {
  const { source, target, folder, old, copied } = moved;
  const newIsThere = () => hasIdentity(target, folder);
  let renamed = await exists(old);
  // Either disk may only be unplugged: then the note waits for it.
  if (!(await newIsThere()) || !(renamed || holdsFiles(source))) return 'stays';
  await recordPreviousVoicesRoot(source, target).catch(() => {});
  let removing = renamed && moved.removing === true;
  let fate: SourceFate = 'stays';
  try {
    if (!renamed) await renameWithRetry(source, old, DIRECTORY_RENAME);
    renamed = true;
    if (!removing && fingerprint(await manifest(old)) !== copied) {
      fate = 'changed';
      throw new Error('It has changed since it was copied.');
    }
    await note.write({ ...moved, removing: true });
    if (!(await newIsThere())) throw new Error('The new folder is not there any more.');
    removing = true;
    await rm(old, { recursive: true, maxRetries: 2 });
    fate = 'removed';
  } catch (error) {
    console.error(`[data] The old data folder stays: ${source}`, error);
    const finishLater = !(await newIsThere());
    // A part of it may be gone: in its old place it would pass for whole.
    if (renamed && !(finishLater && removing)) await rename(old, source).catch(() => {});
    // Somebody else's folder may stand there by now: then only the note knows this one's name.
    if (finishLater || (await exists(old))) return fate;
  }
  await note.remove().catch(() => {});
  return fate;
}
