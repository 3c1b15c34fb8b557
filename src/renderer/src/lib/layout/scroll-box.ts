/** What an element is scrolled in. */
export function scrollBoxOf(element: HTMLElement): HTMLElement | null {
  for (let box = element.parentElement; box; box = box.parentElement)
    if (/auto|scroll/.test(getComputedStyle(box).overflowY)) return box;
  return null;
}

/** Scrolls to it in the box that it stands in, and leaves everything around that box where it is. */
export function showInBox(element: HTMLElement): void {
  const box = scrollBoxOf(element);
  if (!box) return;
  const [{ top, bottom }, frame] = [element.getBoundingClientRect(), box.getBoundingClientRect()];
  if (top < frame.top) box.scrollTop -= frame.top - top;
  else if (bottom > frame.bottom) box.scrollTop += bottom - frame.bottom;
}

/** Makes a change that moves everything, and leaves this element where it is in the window. */
export function holdInPlace(element: HTMLElement, change: () => void): void {
  const { top } = element.getBoundingClientRect();
  change();
  scrollBoxOf(element)?.scrollBy({ top: element.getBoundingClientRect().top - top, behavior: 'instant' });
}
