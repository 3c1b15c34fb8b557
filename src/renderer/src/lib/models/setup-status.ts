import { useQuery } from '@tanstack/react-query';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';

interface SetupStatus {
  /** Nothing that speech needs is missing. */
  models_ready?: boolean;
  missing?: { label: string }[];
}

/** Whether the backend has the models that it can't speak without. */
export const useSetupStatus = ({ pollMs = false }: { pollMs?: number | false } = {}) =>
  useQuery({
    queryKey: queryKeys.setupStatus,
    queryFn: ({ signal }) => apiJson<SetupStatus | null>('/setup/status', { signal }),
    retry: 2,
    refetchInterval: pollMs,
  });
