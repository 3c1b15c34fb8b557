import { measureInMirror } from '#page/lib/text/textarea-mirror.ts';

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
  const { top, height } = measureInMirror(textarea, start, end, ({ offsetTop, offsetHeight }) => ({
    top: offsetTop,
    height: offsetHeight,
  }));
  textarea.focus({ preventScroll: true });
  textarea.setSelectionRange(text, text);
  textarea.scrollTop = Math.max(0, top - textarea.clientHeight / 3);
  markForAMoment(textarea, top, height);
}
