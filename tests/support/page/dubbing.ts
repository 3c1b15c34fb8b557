import type { DubSegment } from '#shared/wire/dub-line.ts';
import { resetFind } from '#page/features/dubbing/find/find-state.ts';
import { resetView } from '#page/features/dubbing/view/dub-view.ts';
import { dubCancelling, dubSession } from '#page/lib/dubbing/dub-session.ts';
import { initial, type DubSession } from '#page/lib/dubbing/session-fields.ts';
import { clearDubEditHistory } from '#page/lib/dubbing/edit-history.ts';
import { setStepController } from '#page/lib/dubbing/step-state.ts';

export const dubLine = (id: string, text: string, fields: Partial<DubSegment> = {}): DubSegment => ({
  id,
  start: 0,
  end: 2,
  text,
  text_original: text,
  ...fields,
});

/** The page as it is with these lines open and nothing at work. */
export function openDub(segments: DubSegment[], fields: Partial<DubSession> = {}): void {
  setStepController(null);
  dubCancelling.setState(false, true);
  clearDubEditHistory();
  resetView();
  resetFind();
  dubSession.setState({ ...initial, jobId: 'job', phase: 'editing', segments, ...fields }, true);
}
