/**
 * Measures where a stretch of a text area's text stands. No element tells that, so the text is laid out once more in an
 * invisible box of the same look.
 */
export function measureInMirror<Measure>(
  field: HTMLTextAreaElement,
  start: number,
  end: number,
  measure: (stretch: HTMLElement) => Measure,
): Measure {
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
    // The width above leaves out the field's own scrollbar.
    scrollbarGutter: 'auto',
  });
  const stretch = document.createElement('span');
  stretch.textContent = field.value.slice(start, end) || '\u200b';
  mirror.append(field.value.slice(0, start), stretch);
  document.body.append(mirror);
  try {
    return measure(stretch);
  } finally {
    mirror.remove();
  }
}
