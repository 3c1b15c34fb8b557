import { useQuery } from '@tanstack/react-query';
import type { SystemInfo } from '#shared/wire/system-info.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from './status.ts';

export const useSystemInfo = () =>
  useQuery({
    queryKey: queryKeys.systemInfo,
    queryFn: ({ signal }) => apiJson<SystemInfo>('/system/info', { signal }),
    enabled: useBackendReachable(),
  });
