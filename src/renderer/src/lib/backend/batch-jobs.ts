import { useQuery } from '@tanstack/react-query';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { notJson, usableEntries } from '../api/usable-answer.ts';
import { useBackendReachable } from './status.ts';

/** One video of many that the backend works through by itself. */
export interface BatchJob {
  id: string;
  status: string;
  progress?: { stage?: string };
}

const STALE_MS = 1000;

/** The jobs that wait or run. */
export const useActiveBatchJobs = (pollMs: (jobCount: number) => number) =>
  useQuery({
    queryKey: queryKeys.batchJobs,
    queryFn: async ({ signal }) =>
      usableEntries<BatchJob>(
        await apiJson('/batch/jobs?status=active&limit=100', { signal }).catch(notJson),
        'id',
        'status',
      ),
    enabled: useBackendReachable(),
    staleTime: STALE_MS,
    refetchInterval: ({ state }) => pollMs(state.data?.length ?? 0),
  });
