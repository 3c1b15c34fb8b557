/*
 * Polls the status of the model while the backend is reachable, at a pace that depends on the last
 * status read and on the caller's count of activities.
 */
import { useQuery } from '@tanstack/react-query';
import * as modelRoutes from '#shared/wire/routes/model.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { modelStatusPollMs } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';

/** Read every second while the model loads or anything works. */
export const useModelStatus = (activityCount: number) =>
  useQuery({
    queryKey: queryKeys.modelStatus,
    queryFn: ({ signal }) => apiJson(modelRoutes.status, { signal }),
    enabled: useBackendReachable(),
    // Until the first answer there is no data, and the status passed is undefined.
    refetchInterval: ({ state }) => modelStatusPollMs(activityCount, state.data?.status),
  });
