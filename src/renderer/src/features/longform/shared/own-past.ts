import type { FocusEvent, KeyboardEvent } from 'react';

export const isUndo = ({ key, ctrlKey, metaKey, shiftKey, altKey }: KeyboardEvent): boolean =>
  key.toLowerCase() === 'z' && (ctrlKey || metaKey) && !shiftKey && !altKey;

/** Where somebody writes in a single line, and what stood there when they came. */
let entered: { field: HTMLInputElement; value: string } | undefined;

const singleLine = (target: EventTarget): HTMLInputElement | null =>
  target instanceof HTMLInputElement && target.type === 'text' ? target : null;

/**
 * Browsers keep one past for all fields of a page, and Ctrl+Z in the script would change the title out of sight. With these
 * a single line has a past for as long as somebody writes in it, and Ctrl+Z there leads into no other field.
 */
export const ownPast = {
  onFocus({ target }: FocusEvent) {
    const field = singleLine(target);
    if (field && entered?.field !== field) entered = { field, value: field.value };
  },
  onBlur({ target }: FocusEvent) {
    // Another window may have the focus, and this field once more when its own window has it again.
    if (entered?.field !== target || document.activeElement === target) return;
    const { field, value } = entered;
    entered = undefined;
    if (field.value === value) return;
    // Of another type it is made anew within, and what it was before is forgotten.
    field.type = 'search';
    field.type = 'text';
  },
  onKeyDown(event: KeyboardEvent) {
    if (isUndo(event) && entered?.field === event.target && entered.field.value === entered.value)
      event.preventDefault();
  },
};
