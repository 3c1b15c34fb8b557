import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import {
  memo,
  startTransition,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
  type ReactNode,
  type Ref,
} from 'react';

const ARRIVAL_MS = 100;

export interface VirtualListHandle {
  /** Brings a row into view, also one that isn't drawn yet. */
  scrollToIndex: (index: number, align: 'center' | 'nearest') => void;
}

interface VirtualListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** The scrolling box around it, which may hold other things above. Kept as state: a list is drawn before its box. */
  scrollBox: HTMLElement | null;
  /** A row's height in pixels, until it is drawn and measured. */
  estimate: number;
  /** Rows drawn beyond each edge of what shows. */
  overscan?: number;
  /** Side by side, for items that are all as high as one another. */
  columns?: number;
  /** The keys of items that stay drawn wherever the list is scrolled to, such as the one that plays. */
  kept?: readonly (string | null | undefined)[];
  className?: string;
  handle?: Ref<VirtualListHandle>;
  children: (item: Item, index: number) => ReactNode;
}

/** A list of any length that draws only the rows in view. */
export function VirtualList<Item>({
  items,
  keyOf,
  scrollBox,
  estimate,
  overscan = 6,
  columns = 1,
  kept = [],
  className,
  handle,
  children,
}: VirtualListProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  const [scrollMargin, setScrollMargin] = useState(0);
  // At first, and after a jump to somewhere else, the rows in view come alone, and those around them once these show.
  const [arriving, setArriving] = useState(true);
  const rows = useVirtualizer({
    count: items.length,
    getScrollElement: () => scrollBox,
    estimateSize: () => estimate,
    getItemKey: useKeys(items, keyOf),
    overscan: arriving ? 0 : overscan,
    scrollMargin,
    lanes: columns,
    rangeExtractor: (range) => {
      const shown = defaultRangeExtractor(range);
      const others = kept.map((key) => (key ? items.findIndex((item) => keyOf(item) === key) : -1));
      return [...new Set([...shown, ...others])].filter((at) => at >= 0).toSorted((one, other) => one - other);
    },
  });

  useImperativeHandle(
    handle,
    () => ({
      scrollToIndex(index, align) {
        setArriving(!rows.getVirtualItems().some((row) => row.index === index));
        rows.scrollToIndex(index, { align: align === 'nearest' ? 'auto' : align });
      },
    }),
    [rows],
  );

  useEffect(() => {
    if (!arriving) return;
    const timer = setTimeout(() => startTransition(() => setArriving(false)), ARRIVAL_MS);
    return () => clearTimeout(timer);
  }, [arriving]);

  // What stands above may come, go and change its height.
  useLayoutEffect(() => {
    const own = list.current;
    if (!scrollBox || !own?.parentElement) return;
    const sizes = new ResizeObserver(() => {
      const top = own.getBoundingClientRect().top - scrollBox.getBoundingClientRect().top + scrollBox.scrollTop;
      setScrollMargin(Math.round(top));
    });
    for (const element of [own.parentElement, ...own.parentElement.children]) sizes.observe(element);
    return () => sizes.disconnect();
  }, [scrollBox]);

  return (
    <ul ref={list} className={className} style={{ position: 'relative', height: rows.getTotalSize() }}>
      {rows.getVirtualItems().map(({ key, index, start, lane }) => (
        <li
          key={key}
          ref={rows.measureElement}
          data-index={index}
          aria-setsize={items.length}
          aria-posinset={index + 1}
          className="absolute top-0"
          style={{
            insetInlineStart: `${(lane / columns) * 100}%`,
            width: `${100 / columns}%`,
            transform: `translateY(${start - scrollMargin}px)`,
          }}
        >
          <Row item={items[index]!} index={index} draw={children} />
        </li>
      ))}
    </ul>
  );
}

/** The same function as long as it gives the same keys: with a new one all rows are measured anew. */
function useKeys<Item>(items: readonly Item[], keyOf: (item: Item) => string): (index: number) => string {
  const [kept, keep] = useState<readonly string[]>([]);
  const same = items.length === kept.length && items.every((item, index) => keyOf(item) === kept[index]);
  const keys = same ? kept : items.map(keyOf);
  if (!same) keep(keys);
  return useCallback((index: number) => keys[index]!, [keys]);
}

interface RowProps<Item> {
  item: Item;
  index: number;
  draw: (item: Item, index: number) => ReactNode;
}

/** Scrolling moves the rows without drawing them again. */
const Row = memo(function Row<Item>({ item, index, draw }: RowProps<Item>) {
  return draw(item, index);
}) as <Item>(props: RowProps<Item>) => ReactNode;
