import { getViewportForBounds, useNodesInitialized, useReactFlow, useViewportStore } from '@xyflow/react';
import type { Rect, Viewport } from '@xyflow/react';
import { useEffect, useRef } from 'react';

export const ZOOM = { least: 0.2, most: 1.8 } as const;
/** At each side. A plain number would be pixels. */
export const PADDING = '5%';
const TOP_GAP = 40;

/** Shows every step, none larger than life, and a short workflow at the top instead of in the middle. */
export function openingViewport(bounds: Rect, width: number, height: number): Viewport {
  const fitted = getViewportForBounds(bounds, width, height, ZOOM.least, 1, PADDING);
  return { ...fitted, y: Math.min(fitted.y, TOP_GAP - bounds.y * fitted.zoom) };
}

/** Frames a workflow once, when it opens. */
export function FitWorkflowOnOpen() {
  const measured = useNodesInitialized();
  const width = useViewportStore((view) => view.width);
  const height = useViewportStore((view) => view.height);
  const { getNodes, getNodesBounds, setViewport } = useReactFlow();
  const framed = useRef(false);
  useEffect(() => {
    if (framed.current || !measured || !width || !height) return;
    framed.current = true;
    void setViewport(openingViewport(getNodesBounds(getNodes()), width, height));
  }, [measured, width, height, getNodes, getNodesBounds, setViewport]);
  return null;
}
