import { useEffect, useRef, type RefObject } from 'react';

interface FollowedEnd {
  scroller: RefObject<HTMLDivElement | null>;
  /** Goes to the beginning and stays there. */
  showStart: () => void;
  /** Keeps to the end again. */
  followEnd: () => void;
}

/** A box whose text grows at its end keeps to that end, unless somebody has scrolled further than `reach` from it. */
export function useFollowEnd(reach: number): FollowedEnd {
  const scroller = useRef<HTMLDivElement>(null);
  const follows = useRef(true);
  const toEnd = () => {
    const box = scroller.current;
    if (box && follows.current) box.scrollTop = box.scrollHeight;
  };

  useEffect(() => {
    const box = scroller.current;
    if (!box) return;
    let top = box.scrollTop;
    const onScroll = () => {
      const fromEnd = box.scrollHeight - box.clientHeight - box.scrollTop;
      // The text may have grown since it was scrolled to its end: only who goes up wants to stay there.
      if (fromEnd < reach) follows.current = true;
      else if (box.scrollTop < top) follows.current = false;
      top = box.scrollTop;
    };
    box.addEventListener('scroll', onScroll, { passive: true });
    const sizes = new ResizeObserver(toEnd);
    for (const part of [box, ...box.children]) sizes.observe(part);
    return () => {
      box.removeEventListener('scroll', onScroll);
      sizes.disconnect();
    };
  }, [reach]);

  return {
    scroller,
    showStart() {
      follows.current = false;
      scroller.current?.scrollTo({ top: 0 });
    },
    followEnd() {
      follows.current = true;
      toEnd();
    },
  };
}
