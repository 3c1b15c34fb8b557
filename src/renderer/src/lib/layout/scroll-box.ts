/** What an element is scrolled in. */
export function scrollBoxOf(element: HTMLElement): HTMLElement | null {
  for (let box = element.parentElement; box; box = box.parentElement)
    if (/auto|scroll/.test(getComputedStyle(box).overflowY)) return box;
  return null;
}

/** Makes a change that moves everything, and leaves this element where it is in the window. */
export function holdInPlace(element: HTMLElement, change: () => void): void {
  const { top } = element.getBoundingClientRect();
  change();
  scrollBoxOf(element)?.scrollBy({ top: element.getBoundingClientRect().top - top, behavior: 'instant' });
}
