import { useLayoutEffect, type RefObject } from 'react';

/**
 * Marks a row with `data-crowded` while its parts don't stand in one line with all their words: those that an icon can
 * speak for go then, by `in-data-crowded:sr-only`. How long the words are differs by language, so no width tells it.
 */
export function useCrowded(row: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const box = row.current;
    if (!box) return;
    const look = () => {
      box.removeAttribute('data-crowded');
      const [first, ...others] = [...box.children]
        .map((part) => part.getBoundingClientRect())
        .filter(({ width }) => width > 1);
      box.toggleAttribute('data-crowded', first !== undefined && others.some(({ top }) => top >= first.bottom));
    };
    look();
    const sizes = new ResizeObserver(look);
    sizes.observe(box);
    const words = new MutationObserver(look);
    words.observe(box, { childList: true, characterData: true, subtree: true });
    return () => {
      sizes.disconnect();
      words.disconnect();
    };
  }, [row]);
}
