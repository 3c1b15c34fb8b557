import { clamp } from '#shared/utils/clamp.ts';
import { measureInMirror } from './textarea-mirror.ts';

/** Where the caret stands in the window, just under its line. */
export function textareaCaret(field: HTMLTextAreaElement): { left: number; top: number } {
  const { selectionStart, value } = field;
  // Of several lines only the first box counts.
  const place = measureInMirror(field, selectionStart, value.length, (rest) => rest.getClientRects()[0]);
  const { left = 0, right = 0, top = 0 } = place ?? {};
  const look = getComputedStyle(field);
  const line = Number.parseFloat(look.lineHeight) || 1.5 * Number.parseFloat(look.fontSize);
  const box = field.getBoundingClientRect();
  const start = look.direction === 'rtl' ? right : left;
  return {
    left: clamp(box.left + field.clientLeft + start - field.scrollLeft, box.left, box.right),
    top: clamp(box.top + field.clientTop + top - field.scrollTop + line, box.top, box.bottom),
  };
}
