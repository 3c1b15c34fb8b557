import { useEffect, useRef, useState, type KeyboardEvent, type PointerEvent } from 'react';
import { afterDrawing } from '#page/lib/after-drawing.ts';
import type { StoredKey } from '#page/lib/storage/stored-keys.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';

interface PaneResizeOptions {
  storageKey: StoredKey;
  /** Which side of the page the pane stands on where text runs from left to right, or its foot. */
  side: 'left' | 'right' | 'foot';
  minimum?: number;
  initial?: number;
  /** Of the room that there is: the pane takes no more until the person has chosen a size. */
  share?: number;
  maximum?: number;
  /** What has to stay for the rest of the page. */
  reserve?: number;
  enabled?: boolean;
}

const BESIDE = {
  orientation: 'vertical',
  room: 'clientWidth',
  pointer: 'clientX',
  steps: { ArrowLeft: -20, ArrowRight: 20 },
} as const;
const BELOW = {
  orientation: 'horizontal',
  room: 'clientHeight',
  pointer: 'clientY',
  steps: { ArrowUp: -24, ArrowDown: 24 },
} as const;

function storedSize(key: StoredKey, minimum: number): number | null {
  const size = Number(readStored(key) ?? NaN);
  return Number.isFinite(size) && size >= minimum ? size : null;
}

/** The box that the pane shares with its neighbours: elements without a box of their own don't count. */
export function surroundingBox(element: HTMLElement): HTMLElement | null {
  let box = element.parentElement;
  while (box && (box.clientWidth === 0 || getComputedStyle(box).display === 'contents')) box = box.parentElement;
  return box;
}

/** What the last pane of this name had: the next one most likely has it too, and needn't be drawn twice. */
const lastRoom = new Map<StoredKey, { usual: number; limit: number }>();

/** A pane whose inner edge can be dragged, or moved by the arrow keys; the size chosen is remembered. */
export function usePaneResize({
  storageKey,
  side,
  minimum = 280,
  initial = 360,
  share = 1,
  maximum = Infinity,
  reserve = 320,
  enabled = true,
}: PaneResizeOptions) {
  const axis: typeof BESIDE | typeof BELOW = side === 'foot' ? BELOW : BESIDE;
  const { room } = axis;
  const host = useRef<HTMLDivElement>(null);
  const [preferred, setPreferred] = useState(() => storedSize(storageKey, minimum));
  const [{ usual, limit }, setRoom] = useState(() => lastRoom.get(storageKey) ?? { usual: initial, limit: initial });
  const drag = useRef<{ pointer: number; from: number; size: number } | null>(null);

  useEffect(() => {
    const pane = enabled && host.current;
    if (!pane) return;
    let box: HTMLElement | null = null;
    let cancel: (() => void) | undefined;
    // Called once the browser has laid the page out; asking for a size before would make it do that twice.
    const observer = new ResizeObserver(() => {
      if (!box) {
        const around = (box = surroundingBox(pane));
        observer.disconnect();
        // A box around the one that was just measured can't join before the next frame.
        if (around) cancel = afterDrawing(() => observer.observe(around));
      }
      if (!box) return;
      const now = {
        usual: Math.min(initial, Math.round(box[room] * share)),
        limit: Math.max(minimum, Math.min(maximum, box[room] - reserve)),
      };
      lastRoom.set(storageKey, now);
      setRoom((before) => (before.usual === now.usual && before.limit === now.limit ? before : now));
    });
    observer.observe(pane);
    return () => {
      observer.disconnect();
      cancel?.();
    };
  }, [enabled, storageKey, room, minimum, initial, share, maximum, reserve]);

  const clamp = (wanted: number) => Math.max(minimum, Math.min(wanted, limit));
  const size = clamp(preferred ?? usual);

  function resize(to: number) {
    const next = clamp(to);
    setPreferred(next);
    writeStored(storageKey, String(next));
  }

  /** 1 where moving to the right, or down, enlarges the pane; those beside a page change sides with the writing. */
  function growth(element: HTMLElement): 1 | -1 {
    if (side === 'foot') return -1;
    const mirrored = getComputedStyle(element).direction === 'rtl';
    return (side === 'left') === mirrored ? -1 : 1;
  }

  const endDrag = () => void (drag.current = null);
  const separatorProps = {
    role: 'separator',
    tabIndex: 0,
    'aria-orientation': axis.orientation,
    'aria-valuenow': Math.round(size),
    'aria-valuemin': minimum,
    'aria-valuemax': Math.round(Math.max(minimum, limit)),
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = { pointer: event.pointerId, from: event[axis.pointer], size };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const start = drag.current;
      if (start?.pointer === event.pointerId)
        resize(start.size + growth(event.currentTarget) * (event[axis.pointer] - start.from));
    },
    onPointerUp: endDrag,
    onPointerCancel: endDrag,
    onLostPointerCapture: endDrag,
    onDoubleClick: () => resize(usual),
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const step = (axis.steps as Record<string, number>)[event.key];
      if (!step) return;
      event.preventDefault();
      resize(size + growth(event.currentTarget) * step);
    },
  } as const;

  return { host, size, separatorProps };
}
