import { useQuery } from '@tanstack/react-query';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { isLiveCall } from '#page/lib/calls/call-phase.ts';
import { retryCalls, useCallReadiness, useCallSettings } from '#page/lib/calls/call-setup.ts';
import { callsUnavailable, listCalls } from '#page/lib/calls/calls-api.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';

const LIST_POLL_MS = 5000;

/** What the backend tells of calls: the recent ones, how they are set up, and what they still lack. */
export function useCalls() {
  const readiness = useCallReadiness();
  const settings = useCallSettings();
  const list = useQuery({
    queryKey: queryKeys.callList,
    queryFn: ({ signal }) => listCalls(signal),
    refetchInterval: ({ state }) => (state.data?.some(isLiveCall) ? LIST_POLL_MS : false),
    retry: retryCalls,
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
