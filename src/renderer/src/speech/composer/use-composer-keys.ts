/*
 * Listens on the window, so a take can be started from outside the script field too. Dialogs, side
 * panels other than the controls, and keys already handled are left alone.
 */
import { useEffect, useEffectEvent } from 'react';
import { isPressed, shortcuts } from '#page/lib/shortcuts.ts';
import { useClosingKey } from '../library/use-closing-key.ts';

const isInside = (event: Event, selector: string) => event.target instanceof Element && event.target.closest(selector);

/** Escape closes what stands beside the page; Ctrl+Enter makes a take from wherever the focus is on it. */
export function useComposerKeys(generate: () => void): void {
  useClosingKey();
  // Sees the latest `generate`, so the listener below is added once and not anew on each render.
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || isInside(event, '[role=dialog],[role=alertdialog]')) return;
    // `repeat` keeps a held key from starting take after take.
    if (
      !isPressed(shortcuts.synthesize, event) ||
      event.repeat ||
      isInside(event, 'aside:not([data-variant=controls])')
    )
      return;
    event.preventDefault();
    generate();
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKey(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}
