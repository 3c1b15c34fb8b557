import { useQuery } from '@tanstack/react-query';
import type { CallSettings } from '#shared/wire/calls.ts';
import * as telephonyRoutes from '#shared/wire/routes/telephony.ts';
import type { TwilioConfig, TwilioTest } from '#shared/wire/telephony.ts';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { saveCallSettings } from '#page/lib/calls/calls-api.ts';

/** While calls are on, somebody may phone at any time. */
export const LIVE_POLL_MS = 5000;

export const useTelephony = () =>
  useQuery({
    queryKey: queryKeys.telephony,
    queryFn: ({ signal }) => apiJson(telephonyRoutes.state, { signal }),
    refetchInterval: ({ state: { data } }) => (data && (data.enabled || data.calls.active > 0) ? LIVE_POLL_MS : false),
    enabled: useBackendReachable(),
  });

async function keep<Answer>(key: typeof queryKeys.telephony | typeof queryKeys.callSettings, answer: Answer) {
  await keepAnswer(key, answer);
  void queryClient.invalidateQueries({ queryKey: queryKeys.callReadiness });
}

export async function saveTelephony(change: TwilioConfig): Promise<void> {
  await keep(queryKeys.telephony, await apiJson(telephonyRoutes.configure, { json: change }));
}

export async function saveCalls(change: Partial<CallSettings>): Promise<void> {
  await keep(queryKeys.callSettings, await saveCallSettings(change));
  // What is missing depends on who answers.
  void queryClient.invalidateQueries({ queryKey: queryKeys.telephony });
}

/** The greeting as somebody hears it who phones. */
export async function hearGreeting(greeting: TwilioTest, signal: AbortSignal): Promise<Blob> {
  const response = await apiFetch(telephonyRoutes.test, { json: greeting, signal });
  return await response.blob();
}
