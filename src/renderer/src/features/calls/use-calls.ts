import { useQuery } from '@tanstack/react-query';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { isLiveCall } from '#page/lib/calls/call-phase.ts';
import { retryCalls, useCallReadiness, useCallSettings } from '#page/lib/calls/call-setup.ts';
import { callsUnavailable, listCalls } from '#page/lib/calls/calls-api.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';

const LIST_POLL_MS = 5000;

/** What the backend tells of calls: the recent ones, how they are set up, and what they still lack. */
export function useCalls() {
  const { t } = useTranslation();
  const readiness = useCallReadiness();
  const settings = useCallSettings();
  const list = useQuery({
    queryKey: queryKeys.callList,
    queryFn: ({ signal }) => listCalls(signal),
    // A call may go on that nobody sees as long as the list can't be read.
    refetchInterval: ({ state: { data, error } }) =>
      (error ? !callsUnavailable(error) : data?.some(isLiveCall)) ? LIST_POLL_MS : false,
    retry: retryCalls,
  });
  return {
    readiness,
    settings,
    list,
    failure: list.error
      ? t('calls.history_failed', { message: describeError(list.error) })
      : readiness.error && describeError(readiness.error),
    unavailable: callsUnavailable(readiness.error) || callsUnavailable(list.error),
    recheck: () =>
      runRendererTask('Check calls', () => Promise.all([readiness.refetch(), list.refetch(), settings.refetch()])),
  };
}

export type Calls = ReturnType<typeof useCalls>;
