import { holdsFiles } from '#main/files/folder-contents.ts';
import type { KnownDataFolder } from '#main/backend/known-data-folder.ts';
import { hasIdentity, identityOf } from '#main/files/folder-identity.ts';
import { restoreDataDirectorySetting } from '../data-directory-setting.ts';
import type { LeftoverCopies } from './leftover-copies.ts';
import { fingerprint, manifest } from './manifest.ts';
import type { MovedAway, MoveNote } from './move-note.ts';
import { movedAway } from './remove-source.ts';

/**
 * For a start after a move that was cut short. When this ends, it is decided which folder the backend uses: the old one,
 * unless only the new one is there or something was written in it since it was copied. While the new one is out of reach
 * nothing is decided. Gives the move whose old folder is left to be removed.
 */
export async function settleInterruptedMove(
  note: MoveNote,
  leftovers: LeftoverCopies,
  knownFolder: Pick<KnownDataFolder, 'rememberUsed'>,
): Promise<MovedAway | undefined> {
  const state = note.read();
  if (!state || state.phase === 'moved') return state;
  const { source, destination } = state;
  const sourceIsThere = holdsFiles(source);
  if (state.phase === 'trying') {
    const { target, folder } = destination;
    if (!folder || !(await hasIdentity(target, folder))) return undefined;
    if (!sourceIsThere || fingerprint(await manifest(target)) !== state.fingerprints.copy) {
      const moved = movedAway(source, state.fingerprints.source, target, folder);
      await note.write(moved);
      return moved;
    }
    await restoreDataDirectorySetting(state.setting);
    await knownFolder.rememberUsed(source, await identityOf(source));
  }
  if (!sourceIsThere) return undefined;
  await leftovers.add(destination);
  await note.remove();
  return undefined;
}
