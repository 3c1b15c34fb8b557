import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { storedStore } from '#page/lib/storage/stored-store.ts';
import type { DemoFilm, DemoManifest } from '#shared/wire/dubbing.ts';

const FOLDER = '/demo_audio/demo/dubbing';

export const demoPath = ({ video }: DemoFilm): string => `${FOLDER}/${encodeURIComponent(video)}`;

export const useDemoManifest = () =>
  useQuery({
    queryKey: queryKeys.dubbingDemo,
    queryFn: ({ signal }) => apiJson<DemoManifest>(`${FOLDER}/manifest.json`, { signal }),
    staleTime: Infinity,
    enabled: useBackendReachable(),
  });

/** Once it is closed, the demo never comes back. */
export const demoDismissed = storedStore<boolean>(
  'kestrane.dubbingDemoDismissed',
  (text) => text === '1',
  (dismissed) => (dismissed ? '1' : '0'),
);
