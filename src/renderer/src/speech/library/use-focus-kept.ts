import { useEffect, useLayoutEffect, useRef } from 'react';

const rowsIn = (box: HTMLElement | null) => [...(box?.querySelectorAll('li') ?? [])];

/**
 * A row that goes while it holds the focus hands it to the one that takes its place; the last one to what stands in the
 * list's place.
 */
export function useFocusKept(box: HTMLElement | null, items: unknown): void {
  const last = useRef<{ element: Element; place: number }>(undefined);
  useEffect(() => {
    const note = ({ target }: FocusEvent) => {
      const row = target instanceof Element && target.closest('li');
      last.current = row ? { element: target, place: rowsIn(box).indexOf(row) } : undefined;
    };
    box?.addEventListener('focusin', note);
    return () => box?.removeEventListener('focusin', note);
  }, [box]);
  useLayoutEffect(() => {
    if (!last.current || last.current.element.isConnected || document.activeElement !== document.body) return;
    const rows = rowsIn(box);
    const heir = rows[Math.min(last.current.place, rows.length - 1)] ?? box;
    (heir?.querySelector<HTMLElement>('button, a') ?? heir?.querySelector<HTMLElement>('[role=tabpanel]'))?.focus();
  }, [box, items]);
}
