import { useEffect } from 'react';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { openTake } from '../takes/take-memory.ts';

/** Escape closes what stands beside the page, unless something in front of it has a use for the key. */
export function useClosingKey(): void {
  useEffect(() => {
    const close = ({ key, target, defaultPrevented }: KeyboardEvent) => {
      const inFront = target instanceof Element && target.closest('[role=dialog],[role=alertdialog],[role=menu]');
      if (key !== 'Escape' || defaultPrevented || inFront) return;
      openTake(null);
      setWorkspace({ panel: null, editingProfileId: null });
    };
    window.addEventListener('keydown', close);
    return () => window.removeEventListener('keydown', close);
  }, []);
}
