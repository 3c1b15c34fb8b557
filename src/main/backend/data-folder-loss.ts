import { holdsFiles } from '#main/files/folder-contents.ts';
import { heldElsewhere } from '#node/files/folder-holder.ts';
import type { BackendSupervisor } from './supervisor.ts';

/** The folder in which the backend works isn't there any more, or another one is in its place. */
export async function loseData(supervisor: BackendSupervisor, folder: string): Promise<void> {
  const { knownFolder, log } = supervisor;
  const verdict = supervisor.newAttempt();
  await supervisor.endProcess({ announced: false });
  // The built-in one makes nothing there: what lies in its place is somebody's, such as a copy from a backup.
  const begunAnew = !supervisor.isBuiltIn;
  await knownFolder.miss(folder, { begunAnew }).catch(({ message }: Error) => {
    log.note(`That the data folder is gone could not be noted for the next start: ${message}`, 'err');
  });
  const isReplaced = holdsFiles(folder) && !(await knownFolder.isAway(folder));
  await tellDataAway(supervisor, verdict, folder, isReplaced);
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
