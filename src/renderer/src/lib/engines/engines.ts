import * as v from 'valibot';
import { useQuery } from '@tanstack/react-query';
import { anyRecord, soundList, soundValues } from '#shared/utils/stored.ts';
import type { EngineBackend, EngineFamilyState } from '#shared/wire/engines.ts';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { notJson, unusableAnswer } from '../api/usable-answer.ts';
import { relaxWhenBackendBusy } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';

const family = v.looseObject({ backends: soundList(v.looseObject({ id: v.string() })) });
const engineList = v.pipe(anyRecord, soundValues(v.union([family, v.unknown()])));
export type EngineList = Record<string, unknown>;

const ENGINES_STALE_MS = 30_000;
const ENGINES_POLL_WHILE_UNREADY_MS = 15_000;

/** By family. What is no engine is left out. */
export async function fetchEngines(signal?: AbortSignal): Promise<EngineList> {
  const answer = await apiJson(engineRoutes.list, signal && { signal }).catch(notJson);
  const { success, output } = v.safeParse(engineList, answer);
  if (!success) throw unusableAnswer();
  return output;
}

export function engineFamilyState(data: EngineList | null | undefined, family: string): EngineFamilyState | undefined {
  const state = data?.[family] as Partial<EngineFamilyState> | null | undefined;
  return Array.isArray(state?.backends) ? (state as EngineFamilyState) : undefined;
}

function activeTtsOf(data: EngineList | undefined): EngineBackend | undefined {
  const tts = engineFamilyState(data, 'tts');
  return tts?.backends.find(({ id }) => id === tts.active);
}

/** The engines, and the one that speaks. Read again and again until that one is ready. */
export function useEngines() {
  const { data, isLoading, isFetching, isError, error, refetch } = useQuery({
    queryKey: queryKeys.engines,
    queryFn: ({ signal }) => fetchEngines(signal),
    staleTime: ENGINES_STALE_MS,
    enabled: useBackendReachable(),
    refetchInterval({ state }) {
      // After a failure the old list is still there, but nobody can go by it.
      const ready = state.status === 'success' && activeTtsOf(state.data)?.available === true;
      return ready ? false : relaxWhenBackendBusy(ENGINES_POLL_WHILE_UNREADY_MS);
    },
  });
  const activeTts = activeTtsOf(data);
  return {
    data,
    activeTts,
    activeTtsReady: activeTts?.available === true,
    isLoading,
    isFetching,
    isError,
    error,
    retry: () => void refetch(),
  };
}

/** What the backend says of an engine that can't run, and of the way out; empty when it says nothing. */
export function whyUnready(engine: EngineBackend | null | undefined): string {
  const { reason, routing_status, routing_reason, hint, install_hint } = engine ?? {};
  const cause = reason || (routing_status === 'unavailable' && routing_reason);
  return [cause, hint || install_hint].filter(Boolean).join(' ');
}

/** The engine speaks with its own voices only: a page for cloning then offers those. */
export const isPresetOnly = (engine: EngineBackend | null | undefined): boolean =>
  engine?.supports_cloning === false && (engine.preset_voices?.length ?? 0) > 0;

/** Which of the engine's own voices speaks. A choice made for another engine counts for none of them. */
export function presetVoiceOf(engine: EngineBackend | undefined, chosen: string): string | undefined {
  const presets = engine?.preset_voices ?? [];
  return presets.includes(chosen) ? chosen : (engine?.default_voice ?? presets[0]);
}
