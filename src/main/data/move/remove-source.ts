import { randomUUID } from 'node:crypto';
import { rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { DIRECTORY_RENAME, renameWithRetry } from '#main/files/rename-with-retry.ts';
import { exists } from '../paths.ts';
import { fingerprint, manifest } from './manifest.ts';
import type { MoveNote, MoveState } from './move-note.ts';

export type MovedAway = MoveState & { phase: 'moved' };

/** `copied`: the fingerprint of what has been copied. */
export const movedAway = (source: string, copied: string): MovedAway => ({
  phase: 'moved',
  source,
  old: join(dirname(source), `.${basename(source)}.ondrelle-moved-${randomUUID()}`),
  copied,
});

/**
 * Removes the old folder, unless something was written there after it was copied. It gets another name first: nothing can
 * still arrive in a folder that nobody finds any more. False: it stays where it was.
 */
export async function removeSource({ source, old, copied }: MovedAway, note: MoveNote): Promise<boolean> {
  let renamed = await exists(old);
  try {
    if (!renamed) await renameWithRetry(source, old, DIRECTORY_RENAME);
    renamed = true;
    if (fingerprint(await manifest(old)) !== copied) throw new Error('It has changed since it was copied.');
    await note.write({ phase: 'removing', old });
    await rm(old, { recursive: true, maxRetries: 2 });
    return true;
  } catch (error) {
    console.error(`[data] The old data folder stays: ${source}`, error);
    if (renamed) await rename(old, source).catch(() => {});
    return false;
  } finally {
    await note.remove().catch(() => {});
  }
}
