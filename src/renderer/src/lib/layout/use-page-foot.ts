import { useLayoutEffect, useRef } from 'react';

/** The heights of what stands at the foot of the page now. */
const feet = new Map<object, number>();

function publish(): void {
  const { style } = document.documentElement;
  if (feet.size === 0) style.removeProperty('--foot-space');
  else style.setProperty('--foot-space', `${Math.ceil(Math.max(...feet.values()))}px`);
}

/** For buttons at the foot of a page or pane: notices stand above it. */
export function usePageFoot() {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const key = {};
    const sizes = new ResizeObserver(([entry]) => {
      feet.set(key, entry?.borderBoxSize[0]?.blockSize ?? 0);
      publish();
    });
    if (box.current) sizes.observe(box.current);
    return () => {
      sizes.disconnect();
      feet.delete(key);
      publish();
    };
  }, []);
  return box;
}
