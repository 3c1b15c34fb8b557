/**
 * Puts another text into a field as if it were typed, so that Ctrl+Z brings the old one back. What comes from another
 * window is not this one's to take back.
 */
export function typeOver(area: HTMLTextAreaElement, text: string): void {
  const { activeElement } = document;
  if (document.hasFocus()) {
    area.focus({ preventScroll: true });
    area.select();
    document.execCommand(text ? 'insertText' : 'delete', false, text);
    if (activeElement instanceof HTMLElement && activeElement !== document.body)
      activeElement.focus({ preventScroll: true });
    else area.blur();
  }
  if (area.value !== text) area.value = text;
}
