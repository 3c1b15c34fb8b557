import { useEffect, useEffectEvent, useRef, useState, type KeyboardEvent, type RefObject } from 'react';
import { textareaCaret } from '#page/lib/text/textarea-caret.ts';

/** The room that the menu needs to its right and below, with a little air. */
const ROOM = { width: 368, height: 240 };
const EDGE = 8;

const within = (value: number, most: number) => Math.max(EDGE, Math.min(value, most));

/** The menu of reactions, which opens at the caret and goes as soon as that moves. */
export function useInsertMenu(field: RefObject<HTMLTextAreaElement | null>) {
  const menu = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const [anchor, setAnchor] = useState<{ left: number; top: number } | null>(null);
  const isOpen = anchor !== null;
  const close = () => setAnchor(null);

  function open() {
    if (!field.current) return;
    const { left, top } = textareaCaret(field.current);
    setAnchor({
      left: within(left, window.innerWidth - ROOM.width),
      top: within(top + 6, window.innerHeight - ROOM.height),
    });
  }

  const onKey = useEffectEvent((event: globalThis.KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    close();
    field.current?.focus();
  });
  const onOutside = useEffectEvent(({ target }: Event) => {
    // The window itself is resized: it is in nothing.
    const isIn = (box: HTMLElement | null) => target instanceof Node && box?.contains(target);
    if (!isIn(menu.current) && !isIn(button.current)) close();
  });
  useEffect(() => {
    if (!isOpen) return;
    const stop = new AbortController();
    // Before any other handler: this Escape is the menu's alone.
    const first = { capture: true, signal: stop.signal };
    window.addEventListener('keydown', (event) => onKey(event), first);
    for (const kind of ['pointerdown', 'scroll', 'resize'])
      window.addEventListener(kind, (event) => onOutside(event), first);
    return () => stop.abort();
  }, [isOpen]);

  return {
    menu,
    button,
    /** Where it stands in the window; null while it is closed. */
    anchor,
    close,
    toggle: () => (isOpen ? close() : open()),
    onFieldKeyDown(event: KeyboardEvent): void {
      if (event.altKey && event.key === '/') {
        event.preventDefault();
        open();
      } else if (event.key !== 'Escape') close();
    },
  };
}
