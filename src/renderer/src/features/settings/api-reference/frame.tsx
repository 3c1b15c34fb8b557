/*
 * Draws the viewer as the root of a framed document, from the description that the parent page has
 * set on the frame element.
 */
import { createRoot } from 'react-dom/client';
// Applied to the page before anything is drawn.
import '#page/lib/theme/appearance.ts';
import '#page/lib/theme/theme.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { LoadingReference } from './loading-reference.tsx';
import type { ReferenceFrameElement } from './reference-frame.tsx';

const Viewer = retryableLazy<{ spec: Record<string, unknown> }>(
  () => import('./api-reference-viewer.tsx'),
  <LoadingReference />,
);

/**
 * Needs a parent of the same origin, as frameElement is null otherwise. A frame without a
 * description yields an empty one.
 */
const { description = {} } = window.frameElement as ReferenceFrameElement;
createRoot(document.getElementById('root')!).render(
  <div className="flex h-dvh flex-col overflow-y-auto">
    <Viewer spec={structuredClone(description)} />
  </div>,
);
