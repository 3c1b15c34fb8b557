import { useQuery } from '@tanstack/react-query';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from './status.ts';

/** What the backend tells of itself and its machine. */
export interface SystemInfo {
  /** How it reaches the network; empty: directly. */
  proxy_url?: string | null;
}

export const useSystemInfo = () =>
  useQuery({
    queryKey: queryKeys.systemInfo,
    queryFn: ({ signal }) => apiJson<SystemInfo>('/system/info', { signal }),
    enabled: useBackendReachable(),
  });
