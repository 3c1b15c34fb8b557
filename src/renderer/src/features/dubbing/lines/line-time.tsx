/*
 * Edits one edge of a line's time in a text field. Typing and arrow keys change only a local
 * draft; leaving the field hands its value to `commit`, which parses it, clamps it against the
 * other segments and moves the line. Enter and Escape work by leaving the field too, so there is a
 * single way in which a time is saved.
 */
import { useState, type KeyboardEvent } from 'react';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { moveResizeDubSegment } from '#page/lib/dubbing/line-edits.ts';
import { clampSegmentEdit } from '#page/lib/dubbing/timeline.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { formatSegmentTime, parseSegmentTimeField, stepSegmentTime } from './times.ts';

interface LineTimeProps {
  label: string;
  line: DubLine;
  index: number;
  edge: 'start' | 'end';
  disabled: boolean;
}

/** Where a line begins or ends. What is typed takes effect when the field is left, and stops at the neighbours. */
export function LineTime({ label, line, index, edge, disabled }: LineTimeProps) {
  const time = line[edge];
  // The draft remembers the time it was typed against. With "3.5" typed at 3.2, a line that is
  // then dragged to 4 no longer matches, and the field shows 4 again.
  const [typed, setTyped] = useState<{ text: string; at: number } | null>(null);
  // Whatever else moves the line is newer than what was typed.
  const text = typed?.at === time ? typed.text : formatSegmentTime(time);

  function commit(final: string) {
    // Cleared before parsing, so input that can't be read simply falls back to the line's stored
    // time.
    setTyped(null);
    const proposed = parseSegmentTimeField(final, time);
    if (proposed === null) return;
    const { segments, duration } = dubSession.getState();
    // A duration of 0 sets no upper limit, rather than squeezing the line to nothing.
    const limits = duration > 0 ? { duration } : {};
    // The computed key comes last and overrides one side: start 2, end 5 and a proposed end of 6.5
    // give 2 to 6.5 before clamping.
    const timing = { start: line.start, end: line.end, [edge]: proposed };
    moveResizeDubSegment(line.id, clampSegmentEdit(segments, index, edge, timing, limits));
  }
  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    const { key, currentTarget } = event;
    if (key === 'ArrowUp' || key === 'ArrowDown') {
      event.preventDefault();
      setTyped({ text: stepSegmentTime(text, time, key), at: time });
    }
    // Written straight into the element because `blur` runs `commit` at once, with the element's
    // value. The formatted time counts as unchanged there, so nothing moves.
    if (key === 'Escape') currentTarget.value = formatSegmentTime(time);
    if (key === 'Enter' || key === 'Escape') currentTarget.blur();
  }
  return (
    <Field className="w-22">
      <FieldLabel className="text-xs">{label}</FieldLabel>
      <Input
        inputMode="decimal"
        disabled={disabled}
        value={text}
        onValueChange={(next) => setTyped({ text: next, at: time })}
        onKeyDown={onKeyDown}
        onBlur={({ currentTarget }) => commit(currentTarget.value)}
      />
    </Field>
  );
}
