import { useEffect, useLayoutEffect, useRef, type ReactNode } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';

/** Longer lists draw only what is in view. */
const VIRTUAL_ABOVE = 30;
/** With the gap below it. */
const ROW_HEIGHT = 38;

interface LibraryListProps<Item> {
  items: readonly Item[];
  scrollBox: HTMLElement | null;
  children: (item: Item) => ReactNode;
}

/** A row that goes while it holds the focus hands it to the one that takes its place; the last one, to the tools above. */
function useFocusKept(box: HTMLElement | null, items: readonly unknown[]): void {
  const last = useRef<{ element: Element; place: number }>(undefined);
  useEffect(() => {
    const note = ({ target }: FocusEvent) => {
      const row = target instanceof Element && target.closest('li');
      last.current = row ? { element: target, place: rowsIn(box).indexOf(row) } : undefined;
    };
    box?.addEventListener('focusin', note);
    return () => box?.removeEventListener('focusin', note);
  }, [box]);
  useLayoutEffect(() => {
    if (!last.current || last.current.element.isConnected || document.activeElement !== document.body) return;
    const rows = rowsIn(box);
    const heir = rows[Math.min(last.current.place, rows.length - 1)] ?? box;
    heir?.querySelector('button')?.focus();
  }, [box, items]);
}

const rowsIn = (box: HTMLElement | null) => [...(box?.querySelectorAll('li') ?? [])];

export function LibraryList<Item extends { id: string }>({ items, scrollBox, children }: LibraryListProps<Item>) {
  useFocusKept(scrollBox, items);
  if (items.length > VIRTUAL_ABOVE)
    return (
      <VirtualList items={items} keyOf={({ id }) => id} scrollBox={scrollBox} estimate={ROW_HEIGHT}>
        {(item) => <div className="pb-0.5">{children(item)}</div>}
      </VirtualList>
    );
  return (
    <ul className="flex flex-col gap-0.5">
      {items.map((item) => (
        <li key={item.id}>{children(item)}</li>
      ))}
    </ul>
  );
}
