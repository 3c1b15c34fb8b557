import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { deleteDubSegments, redoDubEdit, undoDubEdit } from '#page/lib/dubbing/edit-history.ts';
import { insertDubSegment, mergeDubSegment, splitDubSegment } from '#page/lib/dubbing/line-edits.ts';
import { type DubLine, textIn } from '#page/lib/dubbing/line.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { bestSplitPoint } from './split-point.ts';
import { caretOf, dubView, setCurrent, writeLine } from '../view/dub-view.ts';
import { focusLine, keepInView } from '../view/shown-lines.ts';

const lines = () => dubSession.getState().segments;
const shownCode = () => translationTargetCode(dubSession.getState().target);

/**
 * Commands give lines new names or take them away. Whoever gave one goes on where it left them: `next` leads there, by
 * the line's place, once the command has done something.
 */
function then(id: string, command: () => void, next: (index: number) => void): void {
  const before = lines();
  const index = before.findIndex((line) => line.id === id);
  if (index < 0) return;
  command();
  if (lines() !== before) next(index);
}

function write(index: number, caret: number): void {
  const line = lines()[index];
  if (!line) return;
  writeLine(line.id, caret);
  keepInView(line.id);
}

export const splitLineAt = (id: string, caret: number): void =>
  then(
    id,
    () => splitDubSegment(id, shownCode(), caret),
    (index) => write(index + 1, 0),
  );

/** Where the caret stood last, if that is between two letters; else where the words fall apart best. */
export function splitAtCursor(id: string, text: string): void {
  const caret = caretOf(id) ?? 0;
  splitLineAt(id, caret > 0 && caret < text.length ? caret : bestSplitPoint(text));
}

export function mergeLine(id: string, direction: 'next' | 'prev'): void {
  const before = lines();
  const code = shownCode();
  const second = direction === 'next' ? 1 : 0;
  then(
    id,
    () => mergeDubSegment(id, direction),
    (at) => {
      const first = at + second - 1;
      // Where the second line's words begin now.
      write(first, (before[first] ? textIn(before[first], code).trimStart().length : 0) + 1);
    },
  );
}

/** Whoever is at one of the lines stays there, and whoever wrote in one that is gone goes on in the first. */
function goToChanged(changed: readonly DubLine[]): void {
  const { current, editing } = dubView.getState();
  const [first] = changed;
  if (!first) return;
  if (changed.some(({ id }) => id === current)) return focusLine(current!);
  if (editing !== null && !lines().some(({ id }) => id === editing)) writeLine(first.id);
  else setCurrent(first.id);
  requestAnimationFrame(() => {
    keepInView(first.id);
    focusLine(first.id);
  });
}

export const undoEdit = (): void => goToChanged(undoDubEdit());
export const redoEdit = (): void => goToChanged(redoDubEdit());

export const insertAfter = (id: string): void =>
  then(
    id,
    () => insertDubSegment(id),
    (index) => write(index + 1, 0),
  );

export const deleteLine = (id: string): void =>
  then(
    id,
    () => deleteDubSegments(new Set([id])),
    (index) => {
      const neighbour = lines()[index] ?? lines().at(-1);
      setCurrent(neighbour?.id ?? null);
      if (neighbour) focusLine(neighbour.id);
    },
  );
