/*
 * Decides what follows when the backend's child process ends by itself. Two exit codes about the
 * data folder lead straight to their own notices. For other codes a replacement backend is looked
 * for first, and only when none answers is the exit recorded and then repaired, restarted or
 * published as a stage. The abort signals are looked at again after waiting, so that an overtaken
 * attempt stops there.
 */
import { FOLDER_SHARED, FOLDER_TAKEN } from '#node/files/folder-holder.ts';
import { nativeFaultSummary } from '#shared/utils/crash-report.ts';
import { tellDataShared, tellDataTaken } from './data-folder-loss.ts';
import { diedOfItsEnvironment, exitReport, loadFailedWithoutReason, type ProcessExit } from './exit-report.ts';
import { readSmartAppControl } from './smart-app-control.ts';
import type { BackendSupervisor } from './supervisor.ts';
import { pause } from './timing.ts';

/** The own process ended by itself. Another instance of the application may be taking over; otherwise it crashed. */
export async function recoverAfterChildExit(
  supervisor: BackendSupervisor,
  attempt: AbortSignal,
  { code, signal, folder }: { code: number | null; signal: string | null; folder: string },
): Promise<void> {
  const { link, board, log, crashes, timing } = supervisor;
  if (code === FOLDER_TAKEN) return await tellDataTaken(supervisor, folder);
  if (code === FOLDER_SHARED) return tellDataShared(supervisor, folder);
  // Taken before the search below, so that the running time in the crash record leaves out the
  // wait for a replacement, and slow probes use up the grace period too.
  const exitTime = Date.now();
  board.setStage('attaching', { managed: false, message: undefined });
  do {
    const { outcome } = await link.probe();
    if (attempt.aborted) return;
    if (outcome === 'ok') {
      board.processEnded();
      log.note('Attached to the replacement Ondrelle backend.');
      await supervisor.markReady(attempt, { managed: false, message: undefined }, { watch: true });
      return;
    }
  } while ((await pause(timing.replacementPoll, attempt)) && Date.now() < exitTime + timing.replacementGrace);
  if (attempt.aborted) return;

  const verdict = supervisor.newAttempt();
  const record = crashes.record(code, signal, exitTime - board.startedAt, log.all, exitTime);
  const smartAppControl = loadFailedWithoutReason(log.errors) ? await readSmartAppControl() : 'unknown';
  if (verdict.aborted) return;
  board.processEnded({ code, signal });
  const exit: ProcessExit = {
    code,
    signal,
    port: link.port,
    output: log.output,
    errors: log.errors,
    faultSummary: record ? nativeFaultSummary(record.logTail.join('\n')) : '',
    smartAppControl,
    platform: process.platform,
  };
  // Comes before the report, since a repair that starts leaves no crash to show. Without a runtime
  // the optional call yields undefined and the exit is reported as usual.
  if (diedOfItsEnvironment(exit) && supervisor.runtime?.repair()) return;
  const { stage, ...patch } = exitReport(exit);
  if (stage === 'crashed' && link.unattendedWork) {
    // A backend that breaks down again before it was well stays down.
    link.unattendedWork = false;
    log.note(`${patch.message} It is started again, because it has work to go on with.`, 'err');
    return await supervisor.restart();
  }
  board.setStage(stage, patch);
}
