import type { KeyboardEvent } from 'react';
import { isImeComposing } from '#page/lib/ime.ts';
import { textareaCaret } from '#page/lib/text/textarea-caret.ts';

export type LineCommand = 'split' | 'join' | 'moveUp' | 'moveDown' | 'goUp' | 'goDown';

const rowHeight = (field: HTMLTextAreaElement) => Number.parseFloat(getComputedStyle(field).lineHeight);

/** What a key press in a line's text means for the story, if anything. Shift and Enter break a line within itself. */
export function lineCommand(event: KeyboardEvent<HTMLTextAreaElement>): LineCommand | null {
  const { key, altKey, currentTarget: field } = event;
  if (isImeComposing(event) || event.ctrlKey || event.metaKey || event.shiftKey) return null;
  if (altKey) return key === 'ArrowUp' ? 'moveUp' : key === 'ArrowDown' ? 'moveDown' : null;
  if (key === 'Enter') return 'split';
  if (field.selectionStart !== field.selectionEnd) return null;
  if (key === 'Backspace') return field.selectionEnd === 0 ? 'join' : null;
  if (key !== 'ArrowUp' && key !== 'ArrowDown') return null;
  const { top } = textareaCaret(field);
  const box = field.getBoundingClientRect();
  if (key === 'ArrowUp') return top - box.top < 1.5 * rowHeight(field) ? 'goUp' : null;
  return box.bottom - top < 0.5 * rowHeight(field) ? 'goDown' : null;
}

/** Goes into a field from the one below or above it, where the caret stood across. */
export function enterAcross(field: HTMLTextAreaElement, left: number, fromBelow: boolean): void {
  field.focus();
  const box = field.getBoundingClientRect();
  const half = rowHeight(field) / 2;
  const point = document.caretPositionFromPoint(left, fromBelow ? box.bottom - half : box.top + half);
  const caret = point?.offsetNode === field ? point.offset : fromBelow ? field.value.length : 0;
  field.setSelectionRange(caret, caret);
}
