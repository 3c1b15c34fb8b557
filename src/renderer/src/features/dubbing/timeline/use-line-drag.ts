import { useEffect, useRef, type PointerEvent } from 'react';
import type { TimelineGesture, Timing } from '#page/lib/dubbing/timeline.ts';

/** A hand is never quite still: less than this is a click. */
const CLICK_PX = 3;

interface Hold {
  id: string;
  gesture: TimelineGesture;
  from: Timing;
  pointer: number;
  x: number;
  moved: boolean;
  /** Takes away what waits for Escape. */
  letGo: AbortController;
}

export interface LineDrag {
  id: string;
  gesture: TimelineGesture;
  from: Timing;
  by: number;
}

interface DragEvents {
  onDrag: (drag: LineDrag, free: boolean) => void;
  /** `kept`: false when it was called off, and nothing may have changed. */
  onDrop: (kept: boolean) => void;
}

/** Follows the pointer that has taken hold of a line, until it lets go or the drag is called off. */
export function useLineDrag({ onDrag, onDrop }: DragEvents) {
  const held = useRef<Hold>(null);
  useEffect(() => () => held.current?.letGo.abort(), []);

  function finish(kept: boolean) {
    const hold = held.current;
    if (!hold) return;
    held.current = null;
    hold.letGo.abort();
    onDrop(kept && hold.moved);
  }

  return {
    /** The click that ends a drag goes to whatever holds the pointer: `block` is the line's own. */
    take(block: Element, { pointerId, clientX }: PointerEvent, line: Pick<Hold, 'id' | 'gesture' | 'from'>) {
      finish(false);
      try {
        block.setPointerCapture(pointerId);
      } catch {
        // The pointer is gone already: its end is told all the same.
      }
      const letGo = new AbortController();
      held.current = { ...line, pointer: pointerId, x: clientX, moved: false, letGo };
      const onKeyDown = (event: KeyboardEvent) => {
        if (event.key !== 'Escape') return;
        event.preventDefault();
        event.stopPropagation();
        finish(false);
      };
      window.addEventListener('keydown', onKeyDown, { capture: true, signal: letGo.signal });
    },
    handlers: {
      onPointerMove({ pointerId, clientX, altKey }: PointerEvent) {
        const hold = held.current;
        if (hold?.pointer !== pointerId) return;
        const by = clientX - hold.x;
        hold.moved ||= Math.abs(by) >= CLICK_PX;
        if (hold.moved) onDrag({ id: hold.id, gesture: hold.gesture, from: hold.from, by }, altKey);
      },
      onPointerUp({ pointerId }: PointerEvent) {
        if (held.current?.pointer === pointerId) finish(true);
      },
      onPointerCancel: () => finish(false),
      onLostPointerCapture: () => finish(false),
    },
  };
}
