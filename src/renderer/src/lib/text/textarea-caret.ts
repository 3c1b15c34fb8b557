const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

/**
 * Where the caret stands in the window, just under its line. No element tells that of a text area, so its text is laid
 * out once more in an invisible box of the same look.
 */
export function textareaCaret(field: HTMLTextAreaElement): { left: number; top: number } {
  const look = getComputedStyle(field);
  const mirror = document.createElement('div');
  for (const property of look) mirror.style.setProperty(property, look.getPropertyValue(property));
  Object.assign(mirror.style, {
    position: 'fixed',
    inset: '0 auto auto 0',
    visibility: 'hidden',
    pointerEvents: 'none',
    width: `${field.clientWidth}px`,
    height: 'auto',
    minHeight: '0',
    maxHeight: 'none',
    boxSizing: 'border-box',
    border: '0',
    whiteSpace: 'pre-wrap',
    overflowWrap: 'break-word',
    overflow: 'hidden',
  });
  const marker = document.createElement('span');
  marker.textContent = field.value.slice(field.selectionStart) || '\u200b';
  mirror.append(field.value.slice(0, field.selectionStart), marker);
  document.body.append(mirror);
  // Of several lines only the first box counts.
  const { left: markerLeft = 0, right: markerRight = 0, top: markerTop = 0 } = marker.getClientRects()[0] ?? {};
  mirror.remove();

  const line = Number.parseFloat(look.lineHeight) || 1.5 * Number.parseFloat(look.fontSize);
  const box = field.getBoundingClientRect();
  const start = look.direction === 'rtl' ? markerRight : markerLeft;
  return {
    left: clamp(box.left + field.clientLeft + start - field.scrollLeft, box.left, box.right),
    top: clamp(box.top + field.clientTop + markerTop - field.scrollTop + line, box.top, box.bottom),
  };
}
