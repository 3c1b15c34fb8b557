import { rename } from 'node:fs/promises';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { exists } from '#main/files/paths.ts';
import { planDataDirectorySetting, writeDataDirectorySetting } from '../data-directory-setting.ts';
import type { MoveNote } from './move-note.ts';

/**
 * For a data folder whose drive doesn't come back: the backend uses the folder of before a move that never ended, or else
 * its usual one. Nothing is removed.
 */
export async function leaveDataDirectory(environmentPath: string, note: MoveNote): Promise<void> {
  const state = note.read();
  // A folder that was being removed has lost a part of what was in it.
  const whole = state && !(state.phase === 'moved' && state.removing);
  if (whole && state.phase === 'moved' && (await exists(state.old))) await rename(state.old, state.source);
  const previous = whole && holdsFiles(state.source) ? state.source : null;
  await writeDataDirectorySetting(await planDataDirectorySetting(previous, environmentPath));
  if (previous) await note.remove();
}
