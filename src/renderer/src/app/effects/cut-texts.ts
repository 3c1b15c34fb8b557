import { useEffect } from 'react';

/** So far above the pointer's target may stand what cuts a text. */
const LEVELS = 3;

/** Whether it ends in "…" for want of room. */
function isCut(element: Element): boolean {
  const { textOverflow, webkitLineClamp } = getComputedStyle(element);
  if (webkitLineClamp !== 'none') return element.scrollHeight > element.clientHeight + 1;
  return textOverflow === 'ellipsis' && element.scrollWidth > element.clientWidth;
}

/** Which text the pointer rests on that has no room for all its words, and no hint that says them. */
function cutTextAt(target: EventTarget | null): HTMLElement | undefined {
  if (!(target instanceof HTMLElement) || target.closest('[title], [data-slot=tooltip-trigger]')) return undefined;
  let text: HTMLElement | null = target;
  for (let level = 0; text && level < LEVELS; level++, text = text.parentElement) if (isCut(text)) return text;
  return undefined;
}

/** Languages need more or less room: whatever is cut somewhere, its hint has it whole. */
export function CutTexts(): null {
  useEffect(() => {
    let hinted: HTMLElement | undefined;
    const onMouseOver = ({ target }: MouseEvent) => {
      hinted?.removeAttribute('title');
      hinted = cutTextAt(target);
      if (hinted) hinted.title = hinted.textContent.trim();
    };
    document.addEventListener('mouseover', onMouseOver);
    return () => document.removeEventListener('mouseover', onMouseOver);
  }, []);
  return null;
}
