import { useState } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import type { StoryTrack } from '#page/lib/longform/draft.ts';
import { StoryBlock } from './story-block.tsx';

/** In pixels: one row of words with its chips. */
const LINE_HEIGHT = 76;

const idOf = ({ id }: StoryTrack) => id;
const drawLine = (line: StoryTrack) => <StoryBlock line={line} />;

function scrollBoxOf(element: HTMLElement): HTMLElement | null {
  for (let box = element.parentElement; box; box = box.parentElement)
    if (/auto|scroll/.test(getComputedStyle(box).overflowY)) return box;
  return null;
}

/** The lines in view, of any number. */
export function LineList({ lines }: { lines: readonly StoryTrack[] }) {
  const [box, setBox] = useState<HTMLElement | null>(null);
  const [focused, setFocused] = useState<string>();
  return (
    <div
      ref={(element) => {
        if (element) setBox(scrollBoxOf(element));
      }}
      onFocus={({ target }) => setFocused(target.closest<HTMLElement>('[data-line]')?.dataset['line'])}
    >
      <VirtualList items={lines} keyOf={idOf} scrollBox={box} estimate={LINE_HEIGHT} kept={focused}>
        {drawLine}
      </VirtualList>
    </div>
  );
}
