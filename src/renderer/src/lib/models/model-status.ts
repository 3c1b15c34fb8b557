import { useQuery } from '@tanstack/react-query';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { modelStatusPollMs } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';

/** How the speech model does. */
export interface ModelStatus {
  status?: string;
  loading?: boolean;
  /** The step of loading, or "error" after one that failed. */
  sub_stage?: string | null;
  /** Of 100. */
  progress?: number | null;
  error?: string | null;
}

/** Read every second while the model loads or anything works. */
export const useModelStatus = (activityCount: number) =>
  useQuery({
    queryKey: queryKeys.modelStatus,
    queryFn: ({ signal }) => apiJson<ModelStatus>('/model/status', { signal }),
    enabled: useBackendReachable(),
    refetchInterval: ({ state }) => modelStatusPollMs(activityCount, state.data?.status),
  });
