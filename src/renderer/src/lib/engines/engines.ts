import { useQuery } from '@tanstack/react-query';
import { isRecord } from '#shared/utils/parse-record.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { hasTexts, notJson, unusableAnswer } from '../api/usable-answer.ts';
import { relaxWhenBackendBusy } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';

/** What the backend tells of one engine; other than the first two fields all may be missing. */
export interface EngineBackend {
  id: string;
  /** It can run now. */
  available: boolean;
  display_name?: string;
  reason?: string;
  hint?: string;
  install_hint?: string;
  /** The backend can install its package by itself. */
  one_click_install?: boolean;
  /** It can be installed only on the backend's own computer. */
  local_install_required?: boolean;
  setup_snippet?: string;
  docs_url?: string;
  /** The models that it offers, in its order: the key is what selects one. */
  curated_models?: { key: string; repo_id: string }[];
  license_required?: boolean;
  license_accepted?: boolean;
  /** "subprocess" for one in a process of its own. */
  isolation_mode?: string;
  supports_cloning?: boolean;
  supports_voice_design?: boolean;
  supports_emotion?: boolean;
  supports_voice_conversion?: boolean;
  expression_caps?: { emotion?: string; tags?: string[] };
  instruct_vocabulary?: 'tags' | 'freeform';
  preset_voices?: string[];
  /** Of the preset ones. */
  default_voice?: string;
  effective_device?: string;
  routing_status?: string;
  routing_reason?: string;
  output_sample_rate?: number;
  output_channels?: number;
  supported_language_names?: string[];
  rendered_dialects?: string[];
  max_ref_seconds?: number;
  ref_strategy?: string;
  [field: string]: unknown;
}

export interface EngineFamilyState {
  active?: string | null;
  active_model?: string | null;
  backends: EngineBackend[];
}

export type EngineList = Record<string, unknown>;

const ENGINES_STALE_MS = 30_000;
const ENGINES_POLL_WHILE_UNREADY_MS = 15_000;

/** By family. What is no engine is left out. */
export async function fetchEngines(signal?: AbortSignal): Promise<EngineList> {
  const list = await apiJson('/engines', signal && { signal }).catch(notJson);
  if (!isRecord(list)) throw unusableAnswer();
  for (const family of Object.values(list)) {
    if (isRecord(family) && Array.isArray(family['backends']))
      family['backends'] = family['backends'].filter((engine) => hasTexts(engine, 'id'));
  }
  return list;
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
