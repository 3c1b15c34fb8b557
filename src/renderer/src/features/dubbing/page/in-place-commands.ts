/*
 * Runs two commands that change the existing lines in place and reports each outcome as a toast.
 * Both get a plain "failed" result apart from thrown errors, and take the message from the session
 * in the first case and from the error in the second.
 */
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { cleanupDubSegments, mirrorDubSourceDelivery } from '#page/lib/dubbing/steps/in-place.ts';
import { toast } from '#page/lib/toast.ts';

/**
 * Must be read after the step has returned, since it takes the error the session holds at that
 * moment.
 */
const reason = () => dubSession.getState().error ?? tr('common.error');

export async function cleanUpLines(): Promise<void> {
  const failed = (message: string) => void toast.error(tr('dub_workflow.cleanup_failed', { message }));
  try {
    const removed = await cleanupDubSegments();
    // Otherwise a number comes back: 3 reports three cleaned lines, 0 says there was nothing to
    // clean. A cancelled run stays silent.
    if (removed === 'failed') failed(reason());
    else if (removed !== 'cancelled')
      toast.success(removed > 0 ? tr('dub_workflow.cleaned', { count: removed }) : tr('dub_workflow.segments_clean'));
  } catch (error) {
    failed(describeError(error));
  }
}

/** Gives the lines the pace and loudness of the original. */
export async function mirrorDelivery(): Promise<void> {
  const failed = (message: string) => void toast.error(tr('dub_workflow.mirror_failed', { message }));
  try {
    const outcome = await mirrorDubSourceDelivery();
    if (outcome === 'cancelled') return;
    // With nothing applied, the measured count tells two cases apart: 0 means there was too little
    // to go by, more means no line needed a change.
    if (outcome === 'failed') failed(reason());
    else if (outcome.applied > 0) toast.success(tr('dub_workflow.mirror_applied', { count: outcome.applied }));
    else toast.info(tr(outcome.measured === 0 ? 'dub_workflow.mirror_insufficient' : 'dub_workflow.mirror_none'));
  } catch (error) {
    failed(describeError(error));
  }
}
