import { useRef, useState, type FocusEvent, type KeyboardEvent } from 'react';
import { requestPlaybackRange } from '#page/lib/audio/playback-clock.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { deleteDubSegment } from '#page/lib/dubbing/edit-history.ts';
import { moveResizeDubSegment } from '#page/lib/dubbing/line-edits.ts';
import { clampSegmentEdit, nearestOnset, type TimelineGesture } from '#page/lib/dubbing/timeline.ts';
import type { LiveEdits } from './use-live-edit.ts';

const STEP_S = 0.01;
const LARGE_STEP_S = 0.1;

const gestureOf = ({ altKey, shiftKey }: KeyboardEvent): TimelineGesture =>
  altKey ? 'move' : shiftKey ? 'end' : 'start';

/** Keys come faster than the page is drawn. */
const linesNow = () => dubSession.getState().segments;

interface LineKeys {
  duration: number;
  onsets: readonly number[];
  disabled: boolean;
  playbackSource: string;
  edits: LiveEdits;
  goTo: (id: string) => void;
}

/** All that can be done to the line whose block has the focus, by keyboard. */
export function useLineKeys({ duration, onsets, disabled, playbackSource, edits, goTo }: LineKeys) {
  /** Arrows move the line's edges now, not the focus. */
  const [editing, setEditing] = useState(false);
  /** What the arrow that is held moves: letting go of Shift before it changes nothing. */
  const nudge = useRef<{ key: string; gesture: TimelineGesture }>(null);

  function settle() {
    if (!nudge.current) return;
    nudge.current = null;
    edits.settle();
  }

  function move(event: KeyboardEvent, index: number) {
    if (!event.repeat || nudge.current?.key !== event.key) {
      settle();
      nudge.current = { key: event.key, gesture: gestureOf(event) };
    }
    const lines = linesNow();
    const line = lines[index]!;
    const live = edits.latest();
    const { start, end } = live?.id === line.id ? live : line;
    const by = (event.key === 'ArrowLeft' ? -1 : 1) * (event.ctrlKey || event.metaKey ? LARGE_STEP_S : STEP_S);
    const proposed = { start: start + by, end: end + by };
    edits.show({ id: line.id, ...clampSegmentEdit(lines, index, nudge.current!.gesture, proposed, { duration }) });
  }

  function snap(index: number, gesture: 'start' | 'end') {
    const lines = linesNow();
    const line = lines[index]!;
    const onset = nearestOnset(line[gesture], onsets);
    if (onset === undefined) return;
    moveResizeDubSegment(line.id, clampSegmentEdit(lines, index, gesture, { ...line, [gesture]: onset }, { duration }));
  }

  function remove(index: number) {
    const lines = linesNow();
    const neighbour = lines[index + 1] ?? lines[index - 1];
    deleteDubSegment(lines[index]!.id);
    if (neighbour) goTo(neighbour.id);
  }

  /** Whether the key means something here. */
  function press(event: KeyboardEvent, index: number): boolean {
    const { key } = event;
    const lines = linesNow();
    const line = lines[index]!;
    if (key === ' ') {
      requestPlaybackRange(playbackSource, line.start, line.end);
      return true;
    }
    if (disabled) return false;
    const plain = !event.ctrlKey && !event.metaKey && !event.altKey;
    if (key === 'ArrowLeft' || key === 'ArrowRight') {
      if (editing) move(event, index);
      else {
        const next = lines[index + (key === 'ArrowLeft' ? -1 : 1)];
        if (next) goTo(next.id);
      }
    } else if (key === 'Enter') setEditing(!editing);
    else if (key === 'Escape' && editing) setEditing(false);
    else if (key === 'Delete' || key === 'Backspace') {
      // Held, it would take more lines than can be brought back.
      if (!event.repeat) remove(index);
    } else if (key.toLowerCase() === 's' && plain) snap(index, event.shiftKey ? 'end' : 'start');
    else return false;
    return true;
  }

  function onKeyDown(event: KeyboardEvent) {
    const id = (event.target as HTMLElement).dataset['timelineLine'];
    const index = id === undefined ? -1 : linesNow().findIndex((line) => line.id === id);
    if (index < 0 || !press(event, index)) return;
    event.preventDefault();
    event.stopPropagation();
  }
  function onKeyUp({ key }: KeyboardEvent) {
    // macOS tells of no other key that goes up while Command is held.
    if (nudge.current?.key === key || key === 'Meta') settle();
  }
  function onBlur({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
    settle();
    // Another window in front is no reason to begin anew.
    if (!currentTarget.contains(relatedTarget) && document.hasFocus()) setEditing(false);
  }
  return { editing, onKeyDown, onKeyUp, onBlur };
}
