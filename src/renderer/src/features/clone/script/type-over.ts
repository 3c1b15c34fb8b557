/**
 * Puts another text into a field as if it were typed, so that Ctrl+Z brings the old one back. What comes from another
 * window is not this one's to take back.
 */
export function typeOver(area: HTMLTextAreaElement, text: string): void {
  if (area.value === text) return;
  const { activeElement } = document;
  if (area.value && document.hasFocus()) {
    area.focus({ preventScroll: true });
    area.select();
    document.execCommand(text ? 'insertText' : 'delete', false, text);
    if (activeElement instanceof HTMLElement && activeElement !== document.body)
      activeElement.focus({ preventScroll: true });
    else area.blur();
  }
  if (area.value !== text) area.value = text;
}

/** Gives a field its first text, to which nothing leads back. */
export function fillIn(area: HTMLTextAreaElement, text = ''): void {
  area.value = text;
}
