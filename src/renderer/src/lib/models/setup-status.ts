import { useQuery } from '@tanstack/react-query';
import * as setupRoutes from '#shared/wire/routes/setup.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';

/** Whether the backend has the models that it can't speak without. */
export const useSetupStatus = ({ pollMs = false }: { pollMs?: number | false } = {}) =>
  useQuery({
    queryKey: queryKeys.setupStatus,
    queryFn: ({ signal }) => apiJson(setupRoutes.status, { signal }),
    retry: 2,
    refetchInterval: pollMs,
  });
