import { useQuery } from '@tanstack/react-query';
import { ApiError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { isLiveCall } from '#page/lib/calls/call-phase.ts';
import { callsUnavailable, getCallReadiness, getCallSettings, listCalls } from '#page/lib/calls/calls-api.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';

const LIST_POLL_MS = 5000;

/** A backend without calls won't have them a moment later. */
const retry = (failures: number, error: Error) =>
  failures < 1 && !callsUnavailable(error) && !(error instanceof ApiError && error.status === 0);

/** What the backend tells of calls: the recent ones, how they are set up, and what they still lack. */
export function useCalls() {
  const readiness = useQuery({
    queryKey: queryKeys.callReadiness,
    queryFn: ({ signal }) => getCallReadiness(signal),
    retry,
  });
  const settings = useQuery({
    queryKey: queryKeys.callSettings,
    // The setup of the telephone account keeps null here for a backend without calls.
    queryFn: ({ signal }) => getCallSettings(signal),
    retry,
  });
  const list = useQuery({
    queryKey: queryKeys.callList,
    queryFn: ({ signal }) => listCalls(signal),
    refetchInterval: ({ state }) => (state.data?.some(isLiveCall) ? LIST_POLL_MS : false),
    retry,
  });
  return {
    readiness,
    settings,
    list,
    unavailable: callsUnavailable(readiness.error) || callsUnavailable(list.error),
    recheck: () =>
      runRendererTask('Check calls', () => Promise.all([readiness.refetch(), list.refetch(), settings.refetch()])),
  };
}

export type Calls = ReturnType<typeof useCalls>;
