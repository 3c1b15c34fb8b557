import { useVirtualizer } from '@tanstack/react-virtual';
import { useLayoutEffect, useRef, useState, type ReactNode, type RefObject } from 'react';

interface VirtualListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** The scrolling box around it, which may hold other things above. */
  scrollRef: RefObject<HTMLElement | null>;
  /** A row's height in pixels, until it is drawn and measured. */
  estimate: number;
  /** Rows drawn beyond each edge of what shows. */
  overscan?: number;
  className?: string;
  children: (item: Item) => ReactNode;
}

/** A list of any length that draws only the rows in view. */
export function VirtualList<Item>({
  items,
  keyOf,
  scrollRef,
  estimate,
  overscan = 6,
  className,
  children,
}: VirtualListProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  const [scrollMargin, setScrollMargin] = useState(0);
  const rows = useVirtualizer({
    count: items.length,
    getScrollElement: () => scrollRef.current,
    estimateSize: () => estimate,
    getItemKey: (index) => keyOf(items[index]!),
    overscan,
    scrollMargin,
  });

  // What stands above may come, go and change its height.
  useLayoutEffect(() => {
    const [box, own] = [scrollRef.current, list.current];
    if (!box || !own?.parentElement) return;
    const sizes = new ResizeObserver(() => {
      const top = own.getBoundingClientRect().top - box.getBoundingClientRect().top + box.scrollTop;
      setScrollMargin(Math.round(top));
    });
    for (const element of [own.parentElement, ...own.parentElement.children]) sizes.observe(element);
    return () => sizes.disconnect();
  }, [scrollRef]);

  return (
    <ul ref={list} className={className} style={{ position: 'relative', height: rows.getTotalSize() }}>
      {rows.getVirtualItems().map(({ key, index, start }) => (
        <li
          key={key}
          ref={rows.measureElement}
          data-index={index}
          aria-setsize={items.length}
          aria-posinset={index + 1}
          className="absolute inset-x-0 top-0"
          style={{ transform: `translateY(${start - scrollMargin}px)` }}
        >
          {children(items[index]!)}
        </li>
      ))}
    </ul>
  );
}
