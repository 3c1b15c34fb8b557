import { useCallback, useSyncExternalStore } from 'react';
import { useWindowFullscreen } from '../hooks/use-window-fullscreen.ts';
import { isMac } from '../bridge.ts';

/** A Mac's window buttons, in window points from its upper left corner, where the page draws the title bar. */
export const MAC_TRAFFIC_LIGHTS = { x: 16, y: 18 } as const;
const SIZE = { width: 62, height: 22 };
const GAP = 8;
/** The height of the strip that belongs to them. */
export const MAC_TRAFFIC_LIGHTS_BAND = MAC_TRAFFIC_LIGHTS.y + SIZE.height + GAP;
/** Where content beside them may start. */
export const MAC_TRAFFIC_LIGHTS_INLINE_END = MAC_TRAFFIC_LIGHTS.x + SIZE.width + GAP;

/** Of the platform; the type library doesn't list it yet. */
type WindowControlsOverlay = EventTarget & { readonly visible: boolean };
const overlay = (navigator as { windowControlsOverlay?: WindowControlsOverlay }).windowControlsOverlay;

function subscribeOverlay(listener: () => void) {
  overlay?.addEventListener('geometrychange', listener);
  return () => overlay?.removeEventListener('geometrychange', listener);
}

/** Whether the window's buttons lie over the page: not where the desktop draws a title bar of its own above it. */
export function useTrafficLights(): boolean {
  const drawn = useSyncExternalStore(subscribeOverlay, () => overlay?.visible === true);
  const fullscreen = useWindowFullscreen();
  return isMac() && drawn && !fullscreen;
}

/** What a title row that may begin under the buttons keeps free at its start. */
export function useTrafficLightInset(enabled: boolean, row: Element | null): number {
  const subscribe = useCallback(
    (listener: () => void) => {
      if (!enabled || !row) return () => undefined;
      const sizes = new ResizeObserver(listener);
      // The row moves with every column that stands before its own.
      for (let box: Element | null = row; box; box = box.parentElement) {
        sizes.observe(box);
        for (let before = box.previousElementSibling; before; before = before.previousElementSibling)
          sizes.observe(before);
      }
      return () => sizes.disconnect();
    },
    [enabled, row],
  );
  return useSyncExternalStore(subscribe, () =>
    enabled && row ? Math.max(0, Math.ceil(MAC_TRAFFIC_LIGHTS_INLINE_END - row.getBoundingClientRect().left)) : 0,
  );
}
