import { useRouter } from '@tanstack/react-router';
import { useEffect, useEffectEvent } from 'react';

/** Runs what is given as soon as another page is on its way. */
export function usePageChange(onChange: () => void): void {
  const router = useRouter({ warn: false });
  const tell = useEffectEvent(onChange);
  useEffect(
    () =>
      // A part that is shown without a router, such as in a test, has none.
      (router as typeof router | null)?.subscribe('onBeforeNavigate', ({ pathChanged }) => {
        if (pathChanged) tell();
      }),
    [router],
  );
}
