import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import { recordActionBreadcrumb } from '#page/lib/diagnostics/breadcrumbs.ts';
import { publicFailureFromEvent } from '#page/lib/failure/public-failure.ts';
import type { TaskEvent } from '#page/lib/tasks/event-stream.ts';
import { dubCancelling, dubSession, patch } from '../dub-session.ts';
import type { DubPhase, DubSession } from '../session-fields.ts';
import { dubInputIssue } from '../input-issues.ts';
import { setStepController, stepController, stepRunning } from '../step-state.ts';
import { describeDubTranslationError } from '../translation-errors.ts';

/** How a step ended. For one that could not begin there is as little to tell as for a cancelled one. */
export type StepEnd = 'complete' | 'failed' | 'cancelled';

/** Speech for the same film was ordered anew from another device, which has ended that of this one. */
export const DUB_REPLACED = 'DUB_REPLACED';

type StepPhase = Exclude<DubPhase, 'idle' | 'editing' | 'done'>;

/** Recognition found no model. The page offers one, and the step can then go on. */
export class DubAsrModelMissingError extends Error {
  override readonly name = 'DubAsrModelMissingError';
  readonly payload: TaskEvent;

  constructor(payload: TaskEvent) {
    const { detail, error } = payload;
    super(typeof detail === 'string' && detail ? detail : String(error));
    this.payload = payload;
  }
}

const REPORTED = { preparing: 'dub:prepare', translating: 'dub:translate', generating: 'dub:generate' } as const;
const isReported = (phase: DubPhase): phase is keyof typeof REPORTED => Object.hasOwn(REPORTED, phase);

export const dubStepPossible = (): boolean => !stepRunning() && !dubCancelling.getState();

function failedWith(error: unknown, phase: StepPhase): Partial<DubSession> {
  if (error instanceof DubAsrModelMissingError) return { asrModelMissing: error.payload, error: null };
  const refusal = phase === 'translating' ? describeDubTranslationError(error) : null;
  return { error: refusal ?? describeError(error) };
}

/** The session after a step that didn't get to its end. */
function landing(error: unknown, phase: StepPhase, cancelled: boolean): Partial<DubSession> {
  const { failure, segments, taskId, recovery, phase: reached } = dubSession.getState();
  const settled = { phase: segments.length > 0 ? 'editing' : 'idle' } as const;
  const bringsSource = phase === 'preparing' || phase === 'transcribing';
  const inputIssue = !cancelled && bringsSource ? dubInputIssue(error, failure) : null;
  if (inputIssue) return { ...settled, inputIssue, error: null, failure: null, recovery: null };
  // The backend may still be at it, and can be asked again.
  const goesOn = taskId && (reached === 'preparing' || reached === 'generating') ? reached : recovery;
  return { ...settled, recovery: goesOn, ...(cancelled ? {} : failedWith(error, phase)) };
}

/**
 * Everything that has the backend work on the dub runs in here, one step at a time. It is complete when `work` got to
 * its end, which sets the phase that the session is left in; any other end leaves a session to work with.
 */
export async function run(phase: StepPhase, work: (signal: AbortSignal) => Promise<void>): Promise<StepEnd> {
  if (!dubStepPossible()) return 'cancelled';
  const controller = new AbortController();
  setStepController(controller);
  const report = (moment: 'start' | 'complete' | 'cancel' | 'error') => {
    if (isReported(phase)) recordActionBreadcrumb(`${REPORTED[phase]}:${moment}`);
  };
  patch({ phase, error: null, failure: null, inputIssue: null, event: null, asrModelMissing: null });
  report('start');
  try {
    await work(controller.signal);
    report('complete');
    return 'complete';
  } catch (error) {
    const cancelled = controller.signal.aborted;
    report(cancelled ? 'cancel' : 'error');
    patch(landing(error, phase, cancelled));
    return cancelled ? 'cancelled' : 'failed';
  } finally {
    if (stepController() === controller) setStepController(null);
  }
}

export type FilmStepEnd = StepEnd | 'gone';

/** The same for a film that may be gone: the backend drops one that was cancelled before it was ready. */
export async function runOnFilm(phase: StepPhase, work: (signal: AbortSignal) => Promise<void>): Promise<FilmStepEnd> {
  let isGone = false;
  const end = await run(phase, (signal) =>
    work(signal).catch((error: unknown) => {
      isGone = error instanceof ApiError && (error.status === 404 || error.status === 409);
      throw error;
    }),
  );
  return isGone ? 'gone' : end;
}

/** Takes in one event of the running step. True for the last one; an event that tells of an end without result throws. */
export function taskEvent(event: TaskEvent, terminal: string): boolean {
  patch({ event });
  if (event.type !== 'error' && event.type !== 'cancelled') return event.type === terminal;
  patch({ taskId: null, recovery: null });
  if (event.type === 'cancelled' && event['reason'] === 'replaced') throw new Error(DUB_REPLACED);
  if (event.type === 'cancelled') throw new DOMException('Cancelled', 'AbortError');
  if (event['error'] === 'asr_model_missing') throw new DubAsrModelMissingError(event);
  const failure = publicFailureFromEvent(event, 'Task failed');
  patch({ failure });
  throw new Error([failure.stage, failure.reason].filter(Boolean).join(': '));
}
