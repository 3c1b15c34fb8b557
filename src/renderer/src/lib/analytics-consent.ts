import { useQuery } from '@tanstack/react-query';
import type { AnalyticsConsent } from '#shared/wire/analytics-consent.ts';
import * as reportRoutes from '#shared/wire/routes/usage-reports.ts';
import { keepAnswer } from './api/backend-setting.ts';
import { apiJson } from './api/client.ts';
import { queryKeys } from './api/query-keys.ts';
import { useBackendReachable, useBackendStatus } from './backend/status.ts';
import { isGuest } from './guest.ts';

/** It was never answered, where there is something to answer. */
export const needsAnswer = (consent: AnalyticsConsent | undefined): boolean =>
  consent !== undefined && consent.available && !consent.prompted && !consent.opted_in;

/** The search in the settings asks for it with every visit. */
const STALE_MS = 30_000;

/** The answer that another computer keeps is its owner's: it doesn't hold here, and nobody here may change it. */
const NOTHING_TO_ANSWER: AnalyticsConsent = { available: false, opted_in: false, prompted: false };

export function useAnalyticsConsent() {
  const othersComputer = useBackendStatus().remote || isGuest();
  const { data, isPending, isError, refetch } = useQuery({
    queryKey: queryKeys.analyticsConsent,
    queryFn: ({ signal }) => apiJson(reportRoutes.consent, { signal }),
    staleTime: STALE_MS,
    enabled: useBackendReachable() && !othersComputer,
    retry: false,
  });
  return othersComputer
    ? { data: NOTHING_TO_ANSWER, isPending: false, isError: false, refetch }
    : { data, isPending, isError, refetch };
}

/** Has the backend keep an answer; the page follows it from then on. */
export async function answerAnalytics(enabled: boolean): Promise<void> {
  const answer: Partial<AnalyticsConsent> = await apiJson(reportRoutes.answer, { json: { enabled } });
  await keepAnswer<AnalyticsConsent>(
    queryKeys.analyticsConsent,
    (known) => known && { ...known, opted_in: enabled, prompted: true, ...answer },
  );
}
