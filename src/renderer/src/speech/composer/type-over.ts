import { sameEnds } from '#page/lib/same-ends.ts';

/**
 * Puts a text into a field as if it were typed, so that Ctrl+Z takes it back. It goes in as markup: browsers take text
 * apart into its lines, and minutes for a novel.
 */
export function typeInto(area: HTMLTextAreaElement, text: string, start: number, end: number): void {
  const words = text.replace(/\r\n?/g, '\n');
  const after = area.value.slice(0, start) + words + area.value.slice(end);
  const caret = start + words.length;
  area.focus({ preventScroll: true });
  area.setSelectionRange(start, end);
  const markup = words.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
  document.execCommand(markup ? 'insertHTML' : 'delete', false, markup);
  // Not every browser can, and some characters are left out of markup.
  if (area.value !== after) area.value = after;
  area.setSelectionRange(caret, caret);
}

/** Gives a field another text and leaves caret and view at the words where they were. */
function exchange(area: HTMLTextAreaElement, text: string): void {
  const { value: before, selectionStart, selectionEnd, scrollTop } = area;
  const { head, tail } = sameEnds(before, text);
  const moved = (place: number) =>
    place <= head ? place : Math.max(place, before.length - tail) + text.length - before.length;
  area.value = text;
  area.setSelectionRange(moved(selectionStart), moved(selectionEnd));
  area.scrollTop = scrollTop;
}

/**
 * Puts another text in the place of a field's own, as if it were typed. What comes from another window is not this
 * one's to take back.
 */
export function typeOver(area: HTMLTextAreaElement, text: string): void {
  if (area.value === text) return;
  const { activeElement } = document;
  if (area.value && document.hasFocus()) {
    typeInto(area, text, 0, area.value.length);
    if (activeElement instanceof HTMLElement && activeElement !== document.body)
      activeElement.focus({ preventScroll: true });
    else area.blur();
  }
  if (area.value !== text) exchange(area, text);
}

/** Gives a field its first text, to which nothing leads back. */
export function fillIn(area: HTMLTextAreaElement, text = ''): void {
  area.value = text;
}
