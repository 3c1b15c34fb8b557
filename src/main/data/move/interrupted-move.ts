import { rm } from 'node:fs/promises';
import { restoreDataDirectorySetting } from '../data-directory-setting.ts';
import { exists, within } from '../paths.ts';
import { removeCopy } from './destination.ts';
import type { MoveNote } from './move-note.ts';
import { removeSource } from './remove-source.ts';

/**
 * For a start after a move that was cut short. When this ends, the backend will use a whole folder: the old one until it
 * had worked in the new one. Gives the work that is left, which may take long: what is of no use any more is removed.
 */
export async function settleInterruptedMove(
  note: MoveNote,
  dataFolder: () => string,
): Promise<(() => Promise<unknown>) | undefined> {
  const state = note.read();
  if (!state) return undefined;
  if (state.phase === 'moved') return () => removeSource(state, note);
  if (state.phase === 'removing') {
    return () => rm(state.old, { recursive: true, force: true, maxRetries: 2 }).then(note.remove);
  }
  const { source, destination, setting } = state;
  // Its disk may only be unplugged. Until it is back, the copy is all there is.
  if (!(await exists(source))) return undefined;
  if (setting) await restoreDataDirectorySetting(setting);
  return async () => {
    if (!within(dataFolder(), destination.target)) await removeCopy(destination);
    await note.remove();
  };
}
