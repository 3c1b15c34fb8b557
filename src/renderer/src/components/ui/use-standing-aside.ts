import { useEffect, type RefObject } from 'react';
import { wayAside } from './way-aside.ts';

/** What opens above the page, by the boxes that don't grow while it comes, and the control that somebody is at. */
const IN_USE = [
  '[data-side]:has(> :is([data-slot=popover-content], [data-slot=menu-content], [data-slot=select-content]))',
  '[data-slot=searchable-select-menu]',
  ':is(button, input):focus',
].join();

/** Moves a fixed box out of the way of whatever is in use, for as long as that is there. `shown`: there is anything in it. */
export function useStandingAside(box: RefObject<HTMLElement | null>, shown: boolean): void {
  useEffect(() => {
    const element = box.current;
    if (!element || !shown) return;
    let frame = 0;
    const settle = () => {
      // Where it stands by itself, however far it has been moved.
      const { offsetLeft: left, offsetTop: top, offsetWidth, offsetHeight } = element;
      const home = { left, top, right: left + offsetWidth, bottom: top + offsetHeight };
      const inUse = [...document.querySelectorAll(IN_USE)].filter((one) => !element.contains(one));
      const room = { width: innerWidth, height: innerHeight };
      const [x, y] = wayAside(
        home,
        inUse.map((one) => one.getBoundingClientRect()),
        room,
      );
      element.style.translate = `${x}px ${y}px`;
    };
    const look = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(settle);
    };
    look();
    // Whatever floats is put at the end of the page.
    const floats = new MutationObserver(look);
    floats.observe(document.body, { childList: true });
    const sizes = new ResizeObserver(look);
    sizes.observe(element);
    for (const change of ['focusin', 'focusout', 'resize']) addEventListener(change, look);
    return () => {
      cancelAnimationFrame(frame);
      floats.disconnect();
      sizes.disconnect();
      for (const change of ['focusin', 'focusout', 'resize']) removeEventListener(change, look);
      element.style.translate = '';
    };
  }, [box, shown]);
}
