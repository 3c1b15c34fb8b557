import { useEffect } from 'react';

const ONE_LINE = '.truncate';
const SOME_LINES = '[class*=line-clamp-]';

const isCut = (element: Element) =>
  element.scrollWidth > element.clientWidth ||
  (element.matches(SOME_LINES) && element.scrollHeight > element.clientHeight + 1);

/** Which text the pointer rests on that has no room for all its words, and no hint that says them. */
function cutTextAt(target: EventTarget | null): HTMLElement | undefined {
  const text = target instanceof Element ? target.closest<HTMLElement>(`${ONE_LINE}, ${SOME_LINES}`) : null;
  if (!text || !isCut(text) || text.closest('[title], [data-slot=tooltip-trigger]')) return undefined;
  return text;
}

/** Languages need more or less room: whatever is cut somewhere, its hint has it whole. */
export function CutTexts(): null {
  useEffect(() => {
    let hinted: HTMLElement | undefined;
    const onMouseOver = ({ target }: MouseEvent) => {
      if (hinted?.contains(target as Node)) return;
      hinted?.removeAttribute('title');
      hinted = cutTextAt(target);
      if (hinted) hinted.title = hinted.textContent.trim();
    };
    document.addEventListener('mouseover', onMouseOver);
    return () => document.removeEventListener('mouseover', onMouseOver);
  }, []);
  return null;
}
