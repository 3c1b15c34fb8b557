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
 * Where a stretch of the text stands below the field's top, in the measure of its scroll position. No element tells that of
 * a text area, so the text is laid out once more, unseen.
 */
function placeOf(textarea: HTMLTextAreaElement, start: number, end: number): { top: number; height: number } {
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
  const stretch = document.createElement('span');
  stretch.textContent = textarea.value.slice(start, end) || '\u200b';
  mirror.append(textarea.value.slice(0, start), stretch);
  document.body.append(mirror);
  const { offsetTop: top, offsetHeight: height } = stretch;
  mirror.remove();
  return { top, height };
}

const MARKED_MS = 1200;

/** Drawn as the field's own ground, which scrolls with its text. */
function markForAMoment(textarea: HTMLTextAreaElement, top: number, height: number): void {
  const mark = 'color-mix(in oklab, var(--primary) 22%, transparent)';
  const shown = {
    background: `linear-gradient(${mark}, ${mark}) 0 ${top}px / 100% ${height}px no-repeat local`,
  };
  textarea.animate([shown, shown], MARKED_MS);
}

/**
 * Leads to a heading: a third of the way down, and marked for a moment. The caret stands where its chapter's text begins,
 * so that whoever writes on at once changes nothing that is there.
 */
export function goToHeading(textarea: HTMLTextAreaElement, start: number, end: number): void {
  const text = end + Number(textarea.value[end] === '\n');
  const { top, height } = placeOf(textarea, start, end);
  textarea.focus({ preventScroll: true });
  textarea.setSelectionRange(text, text);
  textarea.scrollTop = Math.max(0, top - textarea.clientHeight / 3);
  markForAMoment(textarea, top, height);
}
