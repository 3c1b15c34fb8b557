import { useReactFlow, useViewportStore } from '@xyflow/react';
import { useEffect, useEffectEvent } from 'react';
import { CARD } from './step-nodes.ts';

const MARGIN = 16;

/** How far a stretch has to move to lie between 0 and `room`. */
const missing = (start: number, end: number, room: number) =>
  start < MARGIN ? MARGIN - start : Math.min(0, Math.max(room - MARGIN - end, MARGIN - start));

/** Moves the canvas as little as it takes to see a card whole. */
export function useRevealStep(selectedId: string | null) {
  const width = useViewportStore((view) => view.width);
  const height = useViewportStore((view) => view.height);
  const { getNode, getViewport, setViewport } = useReactFlow();
  function reveal(id: string) {
    const position = getNode(id)?.position;
    if (!position || !width || !height) return;
    const { x, y, zoom } = getViewport();
    const left = position.x * zoom + x;
    const top = position.y * zoom + y;
    const right = missing(left, left + CARD.width * zoom, width);
    const down = missing(top, top + CARD.height * zoom, height);
    if (right || down) void setViewport({ x: x + right, y: y + down, zoom });
  }
  // The panel that opens with a step takes room from the canvas.
  const make = useEffectEvent(reveal);
  useEffect(() => {
    if (selectedId) make(selectedId);
  }, [selectedId, width, height]);
  return reveal;
}
