import { useRouter } from '@tanstack/react-router';
import { useEffect, useRef } from 'react';
import { pathOf, useShownPath } from './shown-path.ts';

/**
 * Calls back once another page shows. The end of an effect doesn't tell that: effects also end while the page waits out
 * of sight for the speech backend.
 */
export function useLeaving(leave: () => void): void {
  const router = useRouter();
  const path = useShownPath();
  const following = useRef(false);
  useEffect(() => {
    if (following.current) return;
    following.current = true;
    const stop = router.subscribe('onResolved', ({ toLocation }) => {
      if (pathOf(toLocation) === path) return;
      stop();
      following.current = false;
      leave();
    });
  }, [router, path, leave]);
}
