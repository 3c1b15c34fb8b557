import { useEffect, useRef, type FocusEvent } from 'react';

/** A button that goes with what it has done hands the focus to the first one that comes in its place. */
export function useFocusOnSuccessor(state: unknown) {
  const ref = useRef<HTMLDivElement>(null);
  const held = useRef<Element>(null);
  useEffect(() => {
    if (held.current && document.activeElement === document.body)
      ref.current?.querySelector<HTMLElement>('button:enabled')?.focus();
  }, [state]);
  const leave = ({ target }: FocusEvent) =>
    queueMicrotask(() => {
      // A button that has gone was not left.
      if (target.isConnected && document.activeElement !== target && held.current === target) held.current = null;
    });
  return { ref, onFocus: ({ target }: FocusEvent) => void (held.current = target), onBlur: leave };
}
