import { useQuery } from '@tanstack/react-query';
import { apiJson } from './api/client.ts';
import { queryClient } from './api/query-client.ts';
import { queryKeys } from './api/query-keys.ts';
import { useBackendReachable } from './backend/status.ts';

/** What the backend knows of the question whether usage may be counted. */
export interface AnalyticsConsent {
  /** This installation can report at all. */
  available: boolean;
  opted_in: boolean;
  /** The question was answered, whatever the answer. */
  prompted: boolean;
}

const PATH = '/api/settings/analytics';

export const useAnalyticsConsent = () =>
  useQuery({
    queryKey: queryKeys.analyticsConsent,
    queryFn: ({ signal }) => apiJson<AnalyticsConsent>(PATH, { signal }),
    enabled: useBackendReachable(),
    retry: false,
  });

export const setKnownConsent = (change: Partial<AnalyticsConsent>): void =>
  void queryClient.setQueryData<AnalyticsConsent>(
    queryKeys.analyticsConsent,
    (known) => known && { ...known, ...change },
  );

export const sendConsent = (enabled: boolean): Promise<Partial<AnalyticsConsent>> =>
  apiJson(PATH, { method: 'PUT', body: JSON.stringify({ enabled }) });

/** Has the backend keep an answer; the page follows it from then on. */
export async function answerAnalytics(enabled: boolean): Promise<void> {
  await sendConsent(enabled);
  setKnownConsent({ opted_in: enabled, prompted: true });
}
