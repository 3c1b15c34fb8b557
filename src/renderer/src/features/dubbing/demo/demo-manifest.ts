/*
 * Fetches the demo's list of films once the backend can be reached, and remembers across sessions
 * whether the demo was dismissed.
 */
import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { storedStore } from '#page/lib/storage/stored-store.ts';
import * as demoRoutes from '#shared/wire/routes/demo-audio.ts';

export const useDemoManifest = () =>
  useQuery({
    queryKey: queryKeys.dubbingDemo,
    // The signal lets the query abort the request; with an infinite staleTime, a loaded manifest
    // isn't fetched again for being old.
    queryFn: ({ signal }) => apiJson(demoRoutes.dubbing, { signal }),
    staleTime: Infinity,
    enabled: useBackendReachable(),
  });

/** Once it is closed, the demo never comes back. */
export const demoDismissed = storedStore<boolean>(
  'kestrane.dubbingDemoDismissed',
  (text) => text === '1',
  (dismissed) => (dismissed ? '1' : '0'),
);
