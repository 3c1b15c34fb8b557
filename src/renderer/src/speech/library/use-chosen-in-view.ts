import { useEffect, useEffectEvent, useRef, type RefObject } from 'react';
import type { VirtualListHandle } from '#page/components/ui/virtual-list.tsx';

/** Brings the chosen row into view when its list opens, and when it was chosen somewhere else. Gives the list's handle. */
export function useChosenInView(
  items: readonly { id: string }[],
  chosen: string | null | undefined,
  scrollBox: HTMLElement | null,
): RefObject<VirtualListHandle | null> {
  const list = useRef<VirtualListHandle>(null);
  const show = useEffectEvent(() => {
    const index = items.findIndex(({ id }) => id === chosen);
    // In a low window the box is the whole page, which stays where it is.
    if (index < 0 || !scrollBox || scrollBox.dataset['slot'] === 'page') return;
    const row = scrollBox.querySelector('li [aria-pressed=true]')?.getBoundingClientRect();
    if (!row) {
      list.current?.scrollToIndex(index, 'center');
      return;
    }
    const frame = scrollBox.getBoundingClientRect();
    const inView = row.top < frame.bottom && row.bottom > frame.top;
    if (!inView) scrollBox.scrollBy({ top: row.top - frame.top - (frame.height - row.height) / 2 });
  });
  useEffect(() => show(), [chosen, scrollBox]);
  return list;
}
