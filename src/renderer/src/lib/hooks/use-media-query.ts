/*
 * Renders a component again whenever a media query starts or stops matching.
 */
import { useMemo, useSyncExternalStore } from 'react';

export function useMediaQuery(query: string): boolean {
  // Kept per query, since React subscribes anew whenever it is given another `subscribe`.
  const [subscribe, matches] = useMemo(() => {
    const list = matchMedia(query);
    return [
      (listener: () => void) => {
        list.addEventListener('change', listener);
        return () => list.removeEventListener('change', listener);
      },
      () => list.matches,
    ] as const;
  }, [query]);
  return useSyncExternalStore(subscribe, matches);
}
