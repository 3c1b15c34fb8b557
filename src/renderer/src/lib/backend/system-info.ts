/*
 * Reads the backend's system information through the query cache, asking only while the backend is
 * reachable; a cancelled query aborts its request.
 */
import { useQuery } from '@tanstack/react-query';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from './status.ts';

export const useSystemInfo = () =>
  useQuery({
    queryKey: queryKeys.systemInfo,
    queryFn: ({ signal }) => apiJson(systemRoutes.info, { signal }),
    enabled: useBackendReachable(),
  });
