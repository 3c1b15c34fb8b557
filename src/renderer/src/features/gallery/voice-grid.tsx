import { useLayoutEffect, useState, type ReactNode } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import { usePlaybackSource } from '#page/lib/audio/playback-owner.ts';

/** In pixels, with the gaps. */
const TILE_WIDTH = 324;
const TILE_HEIGHT = 140;

interface VoiceGridProps<Item> {
  items: readonly Item[];
  /** How its sample is known to the page. */
  sourceOf: (item: Item) => string;
  scrollBox: HTMLElement | null;
  children: (item: Item) => ReactNode;
}

/** Any number of voices, as many side by side as there is room for. */
export function VoiceGrid<Item>({ items, sourceOf, scrollBox, children }: VoiceGridProps<Item>) {
  const playing = usePlaybackSource();
  const [columns, setColumns] = useState(1);
  useLayoutEffect(() => {
    if (!scrollBox) return;
    const sizes = new ResizeObserver(() => setColumns(Math.max(1, Math.floor(scrollBox.clientWidth / TILE_WIDTH))));
    sizes.observe(scrollBox);
    return () => sizes.disconnect();
  }, [scrollBox]);
  return (
    <VirtualList
      key={columns}
      items={items}
      keyOf={sourceOf}
      scrollBox={scrollBox}
      estimate={TILE_HEIGHT}
      columns={columns}
      overscan={2 * columns}
      kept={[playing]}
    >
      {children}
    </VirtualList>
  );
}
