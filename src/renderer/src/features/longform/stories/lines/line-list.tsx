import { useLayoutEffect, useRef, useState } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import { useMediaQuery } from '#page/lib/hooks/use-media-query.ts';
import { scrollBoxOf } from '#page/lib/layout/scroll-box.ts';
import { LOW_WINDOW } from '#page/lib/layout/use-scroll-box.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { useStoryBoard } from '../story-board.ts';
import { StoryBlock } from './story-block.tsx';

/** In pixels: one row of words with its chips. */
const LINE_HEIGHT = 76;

const idOf = ({ id }: StoryTrack) => id;
const drawLine = (line: StoryTrack, index: number) => <StoryBlock line={line} number={index + 1} />;

/** The lines in view, of any number. */
export function LineList({ lines }: { lines: readonly StoryTrack[] }) {
  const list = useRef<HTMLDivElement>(null);
  const [box, setBox] = useState<HTMLElement | null>(null);
  const isLow = useMediaQuery(LOW_WINDOW);
  useLayoutEffect(() => setBox(list.current && scrollBoxOf(list.current)), [isLow]);
  const [focused, setFocused] = useState<string>();
  const { spoken } = useStoryBoard().previews;
  const at = lines.findIndex(({ id }) => id === focused);
  // The caret goes to a neighbour at once, also from a line that has been scrolled away.
  const kept = [lines[at - 1]?.id, focused, lines[at + 1]?.id, spoken?.id];
  return (
    <div
      className="pt-4"
      ref={list}
      onFocus={({ target }) => setFocused(target.closest<HTMLElement>('[data-line]')?.dataset['line'])}
    >
      <VirtualList items={lines} keyOf={idOf} scrollBox={box} estimate={LINE_HEIGHT} kept={kept}>
        {drawLine}
      </VirtualList>
    </div>
  );
}
