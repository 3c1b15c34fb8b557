import type { DubSegment } from '#shared/wire/dub-line.ts';
import { resetFind } from '#page/features/dubbing/find/find-state.ts';
import { resetView, setCurrent } from '#page/features/dubbing/view/dub-view.ts';
import { dubCancelling, dubSession } from '#page/lib/dubbing/dub-session.ts';
import { initial, type DubSession } from '#page/lib/dubbing/session-fields.ts';
import { clearDubEditHistory } from '#page/lib/dubbing/edit-history.ts';
import { typeDubSegment } from '#page/lib/dubbing/line-edits.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { readLine, sentLines } from '#page/lib/dubbing/sent-lines.ts';
import { setStepController } from '#page/lib/dubbing/step-state.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';

export const dubLine = (id: string, text: string, fields: Partial<DubSegment> = {}): DubSegment => ({
  id,
  start: 0,
  end: 2,
  text,
  text_original: text,
  ...fields,
});

/** The same for the page, in which they show in this language. */
export const linesIn = (lines: readonly DubSegment[], target = initial.target): DubLine[] =>
  lines.map((line) => readLine(line, translationTargetCode(target)));

/** The open dub's lines, in the language that shows. */
export const shownLines = (): DubSegment[] => sentLines(dubSession.getState());

/** What somebody types into a line. */
export const typeLine = (id: string, text: string): void =>
  typeDubSegment(id, text, translationTargetCode(dubSession.getState().target));

/** The page as it is with these lines open and nothing at work. */
export function openDub(
  lines: readonly DubSegment[],
  { target = initial.target, ...fields }: Partial<Omit<DubSession, 'segments'>> = {},
): void {
  setStepController(null);
  dubCancelling.setState(false, true);
  clearDubEditHistory();
  resetView();
  setCurrent(null);
  resetFind();
  dubSession.setState(
    { ...initial, jobId: 'job', phase: 'editing', target, segments: linesIn(lines, target), ...fields },
    true,
  );
}
