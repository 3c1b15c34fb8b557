import { useQuery } from '@tanstack/react-query';
import { ApiError } from '../api/api-error.ts';
import { queryKeys } from '../api/query-keys.ts';
import { callsUnavailable, getCallReadiness, getCallSettings } from './calls-api.ts';

/** A backend without calls won't have them a moment later. */
export const retryCalls = (failures: number, error: Error): boolean =>
  failures < 1 && !callsUnavailable(error) && !(error instanceof ApiError && error.status === 0);

/** What calls still need. */
export const useCallReadiness = (pollMs: number | false = false) =>
  useQuery({
    queryKey: queryKeys.callReadiness,
    queryFn: ({ signal }) => getCallReadiness(signal),
    refetchInterval: pollMs,
    retry: retryCalls,
  });

export const useCallSettings = () =>
  useQuery({
    queryKey: queryKeys.callSettings,
    queryFn: ({ signal }) => getCallSettings(signal),
    retry: retryCalls,
  });
