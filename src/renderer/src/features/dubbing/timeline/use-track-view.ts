import { useEffect, useEffectEvent, useState, type RefObject } from 'react';

/** How much of the track is drawn at once, in widths of the box: what is in view, and a half on both sides. */
const STEPS = 2;

/** How wide the box is that shows the track, and about where it has been scrolled to. */
export function useTrackView(box: RefObject<HTMLElement | null>) {
  const [width, setWidth] = useState(1000);
  const [place, setPlace] = useState(0);
  const look = useEffectEvent((element: HTMLElement) => {
    setWidth(element.clientWidth || 1);
    setPlace(Math.floor((element.scrollLeft / (element.clientWidth || 1)) * STEPS));
  });

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const sizes = new ResizeObserver(() => look(element));
    sizes.observe(element);
    const stop = new AbortController();
    const { signal } = stop;
    element.addEventListener('scroll', () => look(element), { signal, passive: true });
    const onWheel = (event: WheelEvent) => {
      const sideways = Math.abs(event.deltaX) > Math.abs(event.deltaY);
      if (sideways || event.ctrlKey || element.scrollWidth <= element.clientWidth) return;
      event.preventDefault();
      element.scrollLeft += event.deltaMode === WheelEvent.DOM_DELTA_LINE ? event.deltaY * 16 : event.deltaY;
    };
    element.addEventListener('wheel', onWheel, { signal, passive: false });
    return () => {
      sizes.disconnect();
      stop.abort();
    };
  }, [box]);

  return { width, from: (place - 1) / STEPS, to: (place + 1) / STEPS + 1.5 };
}
