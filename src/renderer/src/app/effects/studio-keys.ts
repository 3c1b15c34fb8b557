import { useEffect } from 'react';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { closePalette, paletteStore, showPalette } from '#page/lib/palette-state.ts';
import { isPressed, shortcuts } from '#page/lib/shortcuts.ts';

/** Whether a key pressed there writes something. */
export const takesText = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement &&
  (target.isContentEditable ||
    target.matches('textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="file"])'));

const SELECT_ALL = { keys: ['Mod', 'A'] };

/** The keys that work on every page of the studio, whatever becomes of the palette. */
export function StudioKeys(): null {
  const { navigate } = usePages();
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (isImeComposing(event) || event.repeat) return;
      if (isPressed(shortcuts.cheatsheet, event) && !takesText(event.target)) {
        if (paletteStore.getState().open === 'keys') closePalette('keys');
        else showPalette('keys');
      } else if (isPressed(shortcuts.search, event)) showPalette('commands');
      else if (isPressed(shortcuts.settings, event))
        runRendererTask('Keyboard navigation to settings', () => navigate('/settings'));
      // The browser would mark the whole page, buttons and all.
      else if (!isPressed(SELECT_ALL, event) || takesText(event.target)) return;
      event.preventDefault();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      // The studio has gone: no dialog opens by itself when it is back.
      paletteStore.setState({ open: null });
    };
  }, [navigate]);
  return null;
}
