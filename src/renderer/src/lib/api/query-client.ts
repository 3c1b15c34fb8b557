import { QueryClient } from '@tanstack/react-query';
import { ApiError } from './api-error.ts';

/** No backend, or one that says it is unavailable: trying again at once changes nothing. */
const HOPELESS = new Set([0, 502, 503]);

export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      retry: (failures, error) => failures < 1 && !(error instanceof ApiError && HOPELESS.has(error.status)),
      refetchOnWindowFocus: false,
    },
    // Without a backend a list may wait, but what a person asks for fails at once: it must not happen minutes later.
    mutations: { networkMode: 'always' },
  },
});

/** Keys of the lists that several pages read and invalidate. */
export const queryKeys = {
  profiles: ['profiles'],
  history: ['history'],
  engines: ['engines'],
  systemInfo: ['system-info'],
} as const;
