import { useEffect } from 'react';
import { stepAppearanceScale } from '#page/lib/theme/appearance.ts';

const KEYS: [direction: -1 | 0 | 1, ...names: string[]][] = [
  [0, '0', 'Digit0', 'Numpad0'],
  [-1, '-', 'Minus', 'NumpadSubtract'],
  [1, '+', 'Equal', 'NumpadAdd'],
];

/** Ctrl or Command with plus, minus and zero sizes the whole interface, in place of the window's own zoom. */
export function useScaleKeys(): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (!(event.ctrlKey || event.metaKey) || event.altKey) return;
      const found = KEYS.find(([, ...names]) => names.includes(event.key) || names.includes(event.code));
      if (!found) return;
      event.preventDefault();
      event.stopPropagation();
      stepAppearanceScale(found[0]);
    };
    window.addEventListener('keydown', onKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  }, []);
}
