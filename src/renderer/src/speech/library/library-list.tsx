import type { ReactNode } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import { useChosenInView } from './use-chosen-in-view.ts';

/** Longer lists draw only what is in view. */
const VIRTUAL_ABOVE = 30;
/** With the gap below it. */
const ROW_HEIGHT = 38;

interface LibraryListProps<Item> {
  items: readonly Item[];
  scrollBox: HTMLElement | null;
  /** The id of the one that the page works with. */
  chosen?: string | null;
  children: (item: Item) => ReactNode;
}

export function LibraryList<Item extends { id: string }>({
  items,
  scrollBox,
  chosen,
  children,
}: LibraryListProps<Item>) {
  const list = useChosenInView(items, chosen, scrollBox);
  if (items.length > VIRTUAL_ABOVE)
    return (
      <VirtualList items={items} keyOf={({ id }) => id} scrollBox={scrollBox} estimate={ROW_HEIGHT} handle={list}>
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
