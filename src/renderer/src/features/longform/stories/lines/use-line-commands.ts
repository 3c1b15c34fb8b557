/*
 * Turns what somebody does to a story's lines into new line arrays, and sees that the caret ends
 * up where the change happened. A command reads the latest lines through a ref, has a helper work
 * out the next array and hands it to onChange; nothing is kept here as a second copy of the story.
 * Focus then goes through useLineFields, which can wait for a field that is not drawn yet. The
 * removal that was made last is remembered, so that it can be taken back while the lines are still
 * as it left them.
 */
import { useLayoutEffect, useMemo, useRef } from 'react';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { textareaCaret } from '#page/lib/text/textarea-caret.ts';
import { joinLines, moveLine, newLine, patchLine, removeLine, splitLine } from './change-lines.ts';
import { offerRemovedLine } from './removed-line.ts';
import { enterAcross, type LineCommand } from './line-keys.ts';
import { useLineFields } from './use-line-fields.ts';

export interface LineCommands {
  /** Tells of the text field of a line that is drawn. */
  register: (id: string, field: HTMLTextAreaElement | null) => void;
  update: (id: string, patch: Partial<StoryTrack>) => void;
  remove: (id: string) => void;
  /** False when something else has changed since a line was removed. */
  undoRemoval: () => boolean;
  run: (id: string, command: LineCommand) => void;
  add: (text?: string) => void;
}

/** A moved element may lose the focus, and leaves the view. */
function keepFocus(change: () => void): void {
  const { activeElement } = document;
  change();
  // The focused element is noted before the change, and checked in a microtask, after the
  // synchronous work of the change is over.
  queueMicrotask(() => {
    if (!(activeElement instanceof HTMLElement)) return;
    if (activeElement !== document.activeElement) activeElement.focus();
    activeElement.scrollIntoView({ block: 'nearest' });
  });
}

/** All that changes a story's lines. The commands stay the same from one change to the next. */
export function useLineCommands(lines: readonly StoryTrack[], onChange: (lines: StoryTrack[]) => void): LineCommands {
  const fields = useLineFields();
  const latest = useRef({ lines, onChange });
  // Without a dependency list this runs after each commit. The memoised commands reach the lines
  // and onChange only through this ref; if they closed over them instead, they would go on writing
  // from the lines of the first render.
  useLayoutEffect(() => void (latest.current = { lines, onChange }));

  return useMemo(() => {
    const now = () => latest.current.lines;
    const write = (next: StoryTrack[]) => latest.current.onChange(next);
    const placeOf = (id: string) => now().findIndex((line) => line.id === id);

    function move(id: string, direction: -1 | 1) {
      // At either end there is no neighbour, so nothing is written: for the first line, 0 - 1 is
      // -1, where the array holds nothing.
      if (now()[placeOf(id) + direction]) keepFocus(() => write(moveLine(now(), id, direction)));
    }
    function go(id: string, direction: -1 | 1) {
      const from = fields.get(id);
      const to = fields.get(now()[placeOf(id) + direction]?.id ?? '');
      if (from && to) enterAcross(to, textareaCaret(from).left, direction < 0);
    }
    function split(id: string) {
      const field = fields.get(id);
      if (!field) return;
      // Both ends of the selection are passed on, and equal each other when there is only a caret.
      // They are read from the field itself, since the lines do not hold them.
      const { lines: next, added } = splitLine(now(), id, field.selectionStart, field.selectionEnd);
      write(next);
      fields.focus(added, 0);
    }
    function join(id: string) {
      const joined = joinLines(now(), id);
      if (!joined) return;
      write(joined.lines);
      fields.focus(joined.into, joined.caret);
    }
    let removal: { left: readonly StoryTrack[]; undo: () => void } | undefined;
    const steps: Record<LineCommand, (id: string) => void> = {
      split,
      join,
      moveUp: (id) => move(id, -1),
      moveDown: (id) => move(id, 1),
      goUp: (id) => go(id, -1),
      goDown: (id) => go(id, 1),
    };
    return {
      register: fields.register,
      update: (id, patch) => write(patchLine(now(), id, patch)),
      remove(id) {
        const at = placeOf(id);
        const line = now()[at];
        if (!line) return;
        // The line below takes the caret, or the one above when the last is removed: with three
        // lines, removing place 2 finds nothing at 3 and takes 1. It is looked up before the
        // write, while the place still fits the lines.
        const next = now()[at + 1] ?? now()[at - 1];
        const left = removeLine(now(), id);
        write(left);
        removal = { left, undo: offerRemovedLine(line, at) };
        if (next) fields.focus(next.id, next.text.length);
      },
      undoRemoval() {
        // Compared by identity, not by content: another array, even one with equal lines, means
        // that the story has moved on. Before the first removal there is nothing to compare, which
        // gives false as well.
        if (removal?.left !== now()) return false;
        removal.undo();
        return true;
      },
      run: (id, command) => steps[command](id),
      add(text = '') {
        const line = newLine(text);
        write([...now(), line]);
        fields.focus(line.id, text.length);
      },
    };
  }, [fields]);
}
