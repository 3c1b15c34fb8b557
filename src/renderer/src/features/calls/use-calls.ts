/*
 * Bundles three backend queries about calls into one object, and derives from them a single
 * failure text and whether calls are unavailable.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useCallList, useCallReadiness, useCallSettings } from '#page/lib/calls/call-setup.ts';
import { callsUnavailable } from '#page/lib/calls/calls-api.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';

/** What the backend tells of calls: the recent ones, how they are set up, and what they still lack. */
export function useCalls() {
  const { t } = useTranslation();
  const readiness = useCallReadiness();
  const settings = useCallSettings();
  const list = useCallList();
  // A failed list goes before failed readiness in `failure`. An error of the settings counts for
  // neither `failure` nor `unavailable`; it is found in `settings` alone.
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
