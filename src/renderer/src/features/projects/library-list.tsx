/*
 * Puts the rows into a virtual list, singly or as cards side by side, and leaves the drawing of
 * each to `children`. For cards, the width of `scrollBox` sets the number of columns, and the
 * list's items are whole lines of cards.
 */
import { useLayoutEffect, useState, type ReactNode } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import type { LibraryRow } from './library-rows.ts';

/** In pixels, until they are drawn and measured. */
const ROW_HEIGHT = 56;
const CARD_HEIGHT = 144;
const CARD_WIDTH = 260;
const MOST_COLUMNS = 3;

interface LibraryListProps {
  rows: readonly LibraryRow[];
  scrollBox: HTMLElement | null;
  children: (row: LibraryRow) => ReactNode;
}

export const LibraryLines = ({ rows, scrollBox, children }: LibraryListProps) => (
  <VirtualList items={rows} keyOf={({ key }) => key} scrollBox={scrollBox} estimate={ROW_HEIGHT}>
    {children}
  </VirtualList>
);

/** Cards in lines as high as their highest, since one may unfold. */
export function LibraryCards({ rows, scrollBox, children }: LibraryListProps) {
  const [columns, setColumns] = useState(1);
  useLayoutEffect(() => {
    if (!scrollBox) return;
    // A width of 600 gives 2 columns, 200 gives 0 and is raised to 1, and 1300 gives 5 and is cut
    // to 3.
    const sizes = new ResizeObserver(() =>
      setColumns(Math.min(MOST_COLUMNS, Math.max(1, Math.floor(scrollBox.clientWidth / CARD_WIDTH)))),
    );
    sizes.observe(scrollBox);
    return () => sizes.disconnect();
  }, [scrollBox]);
  // Seven rows in 3 columns make lines of 3, 3 and 1. No line is empty, which `line[0]!` relies
  // on.
  const lines = Array.from({ length: Math.ceil(rows.length / columns) }, (_, line) =>
    rows.slice(line * columns, (line + 1) * columns),
  );
  // Another column count changes what each line holds, so the key starts the list afresh.
  return (
    <VirtualList
      key={columns}
      items={lines}
      keyOf={(line) => line[0]!.key}
      scrollBox={scrollBox}
      estimate={CARD_HEIGHT}
      className="mt-3"
    >
      {(line) => (
        <div className="grid gap-3 pb-3" style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
          {line.map((row) => (
            <div key={row.key} className="grid grid-cols-[minmax(0,1fr)]">
              {children(row)}
            </div>
          ))}
        </div>
      )}
    </VirtualList>
  );
}
