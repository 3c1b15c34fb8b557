import { existsSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { contents, holdsFiles } from '#main/files/folder-contents.ts';
import { heldElsewhere, holderIn } from '#node/files/folder-holder.ts';
import type { BackendSupervisor } from './supervisor.ts';

/** The folder in which the backend works isn't there any more, or another one is in its place. */
export async function loseData(supervisor: BackendSupervisor, folder: string): Promise<void> {
  const { knownFolder, log } = supervisor;
  const verdict = supervisor.newAttempt();
  await supervisor.endProcess({ announced: false });
  // The built-in one makes nothing there: what lies in its place is somebody's, such as a copy from a backup.
  const begunAnew = !supervisor.isBuiltIn && (await isBegunSince(supervisor.board.startedAt, folder));
  await knownFolder.miss(folder, { begunAnew }).catch(({ message }: Error) => {
    log.note(`That the data folder is gone could not be noted for the next start: ${message}`, 'err');
  });
  const isReplaced = holdsFiles(folder) && !(await knownFolder.isAway(folder));
  await tellDataAway(supervisor, verdict, folder, isReplaced);
}

/** Whether nobody but a backend that misses its folder can have made what lies there. */
async function isBegunSince(start: number, folder: string): Promise<boolean> {
  // Who names itself there makes nothing anew.
  if (existsSync(holderIn(folder))) return false;
  const changed = (contents(folder) ?? []).map(async (name) => (await stat(join(folder, name))).mtimeMs);
  return (await Promise.all(changed).catch(() => [])).every((time) => time >= start);
}

/** The backend has ended because somebody else has its folder. */
export async function tellDataTaken(supervisor: BackendSupervisor, folder: string): Promise<void> {
  const verdict = supervisor.newAttempt();
  const computer = await heldElsewhere(folder);
  if (verdict.aborted) return;
  if (computer === undefined) return await loseData(supervisor, folder);
  const message = `The computer ${computer} is using the data folder ${folder}. Quit Ondrelle there, then try again.`;
  supervisor.log.note(message, 'err');
  supervisor.board.setStage('failed', { message, dataHeldBy: computer });
}

/** Another account or copy of the application on this computer works there. */
export function tellDataShared(supervisor: BackendSupervisor, folder: string): void {
  supervisor.newAttempt();
  const message = `Ondrelle is open in another window or account, which uses the data folder ${folder}. Quit it there, then try again.`;
  supervisor.log.note(message, 'err');
  supervisor.board.setStage('failed', { message, dataShared: true });
}

export async function tellDataAway(
  { knownFolder, dataDirectoryPinned, log, board }: BackendSupervisor,
  attempt: AbortSignal,
  folder: string,
  isReplaced = false,
): Promise<void> {
  const dataPinned = dataDirectoryPinned && (isReplaced || !(await knownFolder.hasPlace()));
  if (attempt.aborted) return;
  const message = isReplaced
    ? `Another library lies in the data folder ${folder} now. Try again to open it.`
    : `The data folder ${folder} is not there. Connect the drive that holds it, then try again.`;
  log.note(message, 'err');
  board.setStage('failed', { message, dataAway: folder, dataReplaced: isReplaced, dataPinned });
}
