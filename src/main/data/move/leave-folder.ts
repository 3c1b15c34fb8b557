import { rename } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { exists, samePath } from '#main/files/paths.ts';
import { planDataDirectorySetting, writeDataDirectorySetting } from '../data-directory-setting.ts';
import type { MoveNote } from './move-note.ts';

type Folders = Pick<BackendSupervisor, 'dataDirectory' | 'settingsFile' | 'knownFolder' | 'leftLibraries'>;

/**
 * For a data folder whose drive doesn't come back: the backend uses the folder of before a move that never ended, or else
 * its usual one. Nothing is removed, and the folder is offered again when it is there: so its place stays free.
 */
export async function leaveDataDirectory(left: string, folders: Folders, note: MoveNote): Promise<void> {
  const { settingsFile, knownFolder, leftLibraries } = folders;
  await leftLibraries.add({ path: left, missed: true });
  const state = readable(note);
  // A folder that was being removed has lost a part of what was in it.
  const whole = state && !(state.phase === 'moved' && state.removing);
  if (whole && state.phase === 'moved' && (await exists(state.old))) await rename(state.old, state.source);
  const previous = whole && holdsFiles(state.source) ? state.source : null;
  await writeDataDirectorySetting(await planDataDirectorySetting(previous, settingsFile));
  await knownFolder.forget();
  if (previous) await note.remove();
  if (samePath(folders.dataDirectory, left) && (await exists(dirname(left))))
    await writeDataDirectorySetting(await planDataDirectorySetting(await freeBeside(left), settingsFile));
}

async function freeBeside(folder: string): Promise<string> {
  for (let number = 2; ; number++) if (!(await exists(`${folder}-${number}`))) return `${folder}-${number}`;
}

/** A damaged note names no folder to go back to. */
function readable(note: MoveNote) {
  try {
    return note.read();
  } catch {
    return undefined;
  }
}
