/** All that decides where a text's lines break. */
const MIRROR_STYLES = [
  'font-family',
  'font-size',
  'font-style',
  'font-weight',
  'letter-spacing',
  'line-height',
  'overflow-wrap',
  'padding-bottom',
  'padding-left',
  'padding-right',
  'padding-top',
  'tab-size',
  'text-indent',
  'text-transform',
  'white-space',
  'word-break',
  'word-spacing',
] as const;

/**
 * How far below the field's top a character stands, in the measure of its scroll position. No element tells that of a
 * text area, so the text before it is laid out once more, unseen.
 */
export function textareaOffsetTop(textarea: HTMLTextAreaElement, offset: number): number {
  const look = getComputedStyle(textarea);
  const mirror = document.createElement('div');
  Object.assign(mirror.style, { whiteSpace: 'pre-wrap', overflowWrap: 'break-word' });
  for (const property of MIRROR_STYLES) {
    const value = look.getPropertyValue(property);
    if (value) mirror.style.setProperty(property, value);
  }
  Object.assign(mirror.style, {
    position: 'absolute',
    visibility: 'hidden',
    top: '0',
    left: '-9999px',
    boxSizing: 'border-box',
    border: '0',
    width: `${textarea.clientWidth}px`,
    height: 'auto',
    overflow: 'hidden',
  });
  const marker = document.createElement('span');
  marker.dataset['caretMarker'] = '';
  marker.textContent = '\u200b';
  mirror.append(textarea.value.slice(0, offset), marker);
  document.body.append(mirror);
  const top = marker.offsetTop;
  mirror.remove();
  return top;
}

/** Selects a stretch and brings its beginning to a third of the way down. */
export function scrollTextareaToOffset(textarea: HTMLTextAreaElement, start: number, end = start): void {
  const { length } = textarea.value;
  const from = Math.min(Math.max(0, start), length);
  const to = Math.min(Math.max(from, end), length);
  textarea.focus({ preventScroll: true });
  textarea.setSelectionRange(from, to);
  textarea.scrollTop = Math.max(0, textareaOffsetTop(textarea, from) - textarea.clientHeight / 3);
}
