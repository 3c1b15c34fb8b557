import { useQuery } from '@tanstack/react-query';
import { ApiError } from '../api/api-error.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { usePages } from '../pages/use-pages.ts';
import { isLiveCall } from './call-phase.ts';
import { callsUnavailable, getCallReadiness, getCallSettings, listCalls } from './calls-api.ts';

/** A backend without calls won't have them a moment later. */
const retryCalls = (failures: number, error: Error): boolean =>
  failures < 1 && !callsUnavailable(error) && !(error instanceof ApiError && error.status === 0);

const LIST_POLL_MS = 5000;

/** The recent calls, newest first. The backend tells of changes, but not of how a call goes on. */
export const useCallList = (enabled = true) =>
  useQuery({
    queryKey: queryKeys.callList,
    queryFn: ({ signal }) => listCalls(signal),
    // A call may go on that nobody sees as long as the list can't be read.
    refetchInterval: ({ state: { data, error } }) =>
      (error ? !callsUnavailable(error) : data?.some(isLiveCall)) ? LIST_POLL_MS : false,
    retry: retryCalls,
    enabled,
  });

/** The same for what stands beside every page, where there may be no calls at all. */
export function useCallsIfAny() {
  const { hasPage } = usePages();
  return useCallList(useBackendReachable() && hasPage('/calls')).data;
}

/** Whether somebody is on the phone by way of the backend. */
export const useCallGoesOn = (): boolean => useCallsIfAny()?.some(isLiveCall) === true;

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
