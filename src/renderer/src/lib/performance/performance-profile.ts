import * as v from 'valibot';
import { useIsMutating, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useSyncExternalStore } from 'react';
import { anyRecord } from '#shared/utils/stored.ts';
import type { PerformanceProfileState, PerformanceTier } from '#shared/wire/performance.ts';
import type { ModelFamily } from '#shared/wire/models.ts';
import * as profileRoutes from '#shared/wire/routes/performance-profile.ts';
import { keepAnswer } from '../api/backend-setting.ts';
import { apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { engineStateKeys, queryKeys } from '../api/query-keys.ts';
import { notJson, unusableAnswer } from '../api/usable-answer.ts';
import { IDLE_STATUS_POLL_MS, relaxWhenBackendBusy } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';
import { patchCloneSettings } from '../clone-settings.ts';

/** `auto` and no family: the choice for everything. */
export interface TierChoice {
  tier: PerformanceTier | 'auto';
  family: ModelFamily | null;
}

/** What follows the tier with a backend that does not list its own. */
const UNNAMED_TIERED_ENGINES = ['dedirarur', 'dedirarur-subprocess'];

export const applicableFamilies = (state: PerformanceProfileState | undefined): readonly ModelFamily[] =>
  state?.applicable_families ?? state?.implemented_families ?? [];

/** What the tier comes to for takes; nothing with an engine that has no tiers. */
function settingsForTakes({
  selections,
  targets,
  tts_tiered_engines: tiered = UNNAMED_TIERED_ENGINES,
}: PerformanceProfileState) {
  const engine = selections?.tts?.engine;
  const { steps, postprocess } = targets?.tts ?? {};
  if (engine && tiered.includes(engine) && typeof steps === 'number' && typeof postprocess === 'boolean')
    return { engine, settings: { steps, postprocess } };
}

const knownState = () => queryClient.getQueryData<PerformanceProfileState>(queryKeys.performanceProfile);

/** The settings that takes go back to when they are reset. */
export function tierSettingsForTakes() {
  const state = knownState();
  return state && settingsForTakes(state)?.settings;
}

const followQueries = (onChange: () => void) => queryClient.getQueryCache().subscribe(onChange);

/** The same, followed without asking the backend; undefined while the tier isn't known. */
export function useTierSettingsForTakes() {
  const state = useSyncExternalStore(followQueries, knownState);
  return state && { ...settingsForTakes(state)?.settings };
}

/** The next take is made with what the tier stands for. */
const adoptForTakes = (state: PerformanceProfileState) => patchCloneSettings(settingsForTakes(state)?.settings ?? {});

/** What somebody has set since stays for as long as the tier comes to the same. */
function adoptIfChanged(before: PerformanceProfileState | undefined, now: PerformanceProfileState) {
  if (before && JSON.stringify(settingsForTakes(before)) !== JSON.stringify(settingsForTakes(now))) adoptForTakes(now);
}

/** The same once another engine may speak. */
export async function adoptProfileForTakes(): Promise<void> {
  const state = await apiJson(profileRoutes.state);
  adoptIfChanged(knownState(), state);
  await keepAnswer(queryKeys.performanceProfile, state);
}

/** The performance profile, and the one way to change it. Changes go out one after the other, in their order. */
export function usePerformanceProfile() {
  const client = useQueryClient();
  const query = useQuery({
    queryKey: queryKeys.performanceProfile,
    async queryFn({ signal }) {
      const state = await apiJson(profileRoutes.state, { signal }).catch(notJson);
      if (!v.is(anyRecord, state?.effective)) throw unusableAnswer();
      if (!signal.aborted) adoptIfChanged(client.getQueryData(queryKeys.performanceProfile), state);
      return state;
    },
    enabled: useBackendReachable(),
    staleTime: IDLE_STATUS_POLL_MS,
    refetchInterval: () => relaxWhenBackendBusy(IDLE_STATUS_POLL_MS),
  });
  const { mutateAsync: setTier } = useMutation({
    mutationKey: queryKeys.performanceProfile,
    scope: { id: queryKeys.performanceProfile[0] },
    mutationFn: (json: TierChoice) => apiJson(profileRoutes.choose, { json }),
    async onSuccess(state) {
      adoptForTakes(state);
      await keepAnswer(queryKeys.performanceProfile, state);
    },
    onSettled() {
      // Whether the engines have taken the new settings is learnt only by reading them again.
      for (const queryKey of engineStateKeys) client.invalidateQueries({ queryKey }).catch(() => undefined);
    },
  });
  return { ...query, setTier, isSaving: useIsMutating({ mutationKey: queryKeys.performanceProfile }) > 0 };
}
