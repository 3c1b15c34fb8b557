import * as intakeRoutes from '#shared/wire/routes/dub/intake.ts';
import * as jobRoutes from '#shared/wire/routes/jobs.ts';
import * as taskRoutes from '#shared/wire/routes/tasks.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { dubCancelling, dubSession, patch } from '../dub-session.ts';
import { isSettled, type DubRecovery, type DubSession } from '../session-fields.ts';
import { clearDubEditHistory } from '../edit-history.ts';
import { beginSession } from '../new-session.ts';
import { onStopAsked, stopStepElsewhere } from '../step-elsewhere.ts';
import { stepController, stepElsewhere, stepRunning } from '../step-state.ts';
import { endBatch } from './batch.ts';
import { finishPreparation } from './intake.ts';
import { watchGeneration } from './render.ts';
import { dubStepPossible, run, type StepEnd } from './run.ts';
import { transcribeJob } from './transcribe.ts';

/** The backend hasn't said that it stopped: it may still be at work. */
export const DUB_STOP_FAILED = 'DUB_STOP_FAILED';

/** What could be gone on with if the backend doesn't stop. */
function interrupted({ recovery, phase, taskId }: DubSession): DubRecovery | null {
  if (recovery || phase === 'transcribing') return recovery ?? 'transcribing';
  return taskId && (phase === 'preparing' || phase === 'generating') ? phase : null;
}

const isGone = (error: unknown) => error instanceof ApiError && error.status === 404;

async function confirmStop(request: Promise<unknown>): Promise<boolean> {
  try {
    await request;
    return true;
  } catch (error) {
    return isGone(error);
  }
}

/** Stops what runs or was interrupted, here at once and on the backend as soon as it answers. */
export async function cancelDub(): Promise<void> {
  if (dubCancelling.getState()) return;
  if (stepElsewhere()) return stopStepElsewhere();
  const session = dubSession.getState();
  const { jobId, taskId, batchProgress } = session;
  const recovery = interrupted(session);
  if (!stepRunning() && !recovery && !batchProgress) return;
  dubCancelling.setState(true, true);
  try {
    endBatch();
    stepController()?.abort();
    const answers = await Promise.all([
      jobId === null || confirmStop(apiFetch(intakeRoutes.abort, { path: { id: jobId } })),
      taskId === null || confirmStop(apiFetch(taskRoutes.cancel, { path: { id: taskId } })),
    ]);
    if (answers.every(Boolean)) patch({ recovery: null, taskId: null, languagesLeft: undefined });
    else patch({ recovery, error: DUB_STOP_FAILED });
  } finally {
    dubCancelling.setState(false, true);
  }
}

onStopAsked(() => void cancelDub());

/** A task that the backend has forgotten can't be gone on with. */
async function requireTask(taskId: string, signal: AbortSignal): Promise<void> {
  try {
    await apiFetch(jobRoutes.read, { path: { id: taskId }, signal });
  } catch (error) {
    if (isGone(error)) patch({ recovery: null, taskId: null });
    throw error;
  }
}

/** Goes on with the step that was interrupted. */
export async function resumeDub(): Promise<StepEnd> {
  const { recovery, taskId, jobId } = dubSession.getState();
  if (!recovery || !jobId) return 'cancelled';
  if (recovery === 'transcribing') return run(recovery, (signal) => transcribeJob(jobId, signal));
  if (!taskId) return 'cancelled';
  return run(recovery, async (signal) => {
    await requireTask(taskId, signal);
    if (recovery === 'preparing') await finishPreparation(jobId, taskId, signal);
    else {
      await watchGeneration(taskId, signal);
      patch({ phase: 'done' });
    }
    patch({ recovery: null });
  });
}

function beginAnew(): void {
  clearDubEditHistory();
  beginSession({}, ['exportOptions']);
}

/** Lets go of an interrupted job. The backend isn't asked: it may be out of reach. */
export function discardDubRecovery(): void {
  if (dubStepPossible() && dubSession.getState().recovery) beginAnew();
}

export function resetDubSession(): boolean {
  if (!dubStepPossible()) return false;
  beginAnew();
  return true;
}

export const dubSourceRemovable = ({ phase }: DubSession, isCancelling: boolean): boolean =>
  !isCancelling && isSettled(phase);

/** False when an interrupted job can't be stopped: the source then stays, and so does the way back to it. */
export async function removeDubSource(): Promise<boolean> {
  if (!dubStepPossible()) return false;
  if (dubSession.getState().recovery) await cancelDub();
  return !dubSession.getState().recovery && resetDubSession();
}
