import { useQuery } from '@tanstack/react-query';
import type { DictationPrefs, DictationModel, DictationModels } from '#shared/wire/dictation.ts';
import { apiJson } from '../api/client.ts';
import { useBackendReachable } from '../backend/status.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';

export interface DictationSelection extends DictationPrefs {
  available: boolean;
  model: DictationModel | undefined;
}

const STALE_MS = 30_000;

export type DictationSettings = DictationPrefs & DictationModels;

async function readSettings(signal: AbortSignal): Promise<DictationSettings> {
  const [prefs, models] = await Promise.all([
    apiJson<DictationPrefs>('/dictation/prefs', { signal }),
    apiJson<DictationModels>('/dictation/models', { signal }),
  ]);
  return { ...prefs, ...models };
}

function selectionOf({ engine_available: available, models, ...prefs }: DictationSettings): DictationSelection {
  return { ...prefs, available, model: models.find(({ id }) => id === prefs.model_id) };
}

/** Whatever shows these settings or acts by them, like the dictation key, follows at once. */
export async function changeDictation(prefs: Partial<DictationPrefs>): Promise<void> {
  await apiJson('/dictation/prefs', { method: 'POST', body: JSON.stringify(prefs) });
  const old = [queryKeys.dictationShortcut, queryKeys.dictationSettings];
  await Promise.all(old.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
}

/** How dictation is set, with all the models that it could use. */
export const useDictationSettings = () =>
  useQuery({
    queryKey: queryKeys.dictationSettings,
    queryFn: ({ signal }) => readSettings(signal),
    enabled: useBackendReachable(),
  });

/** How dictation is set, and the model that it uses; none when the chosen one is unknown. */
export const useDictationSelection = () =>
  useQuery({
    queryKey: queryKeys.dictationSettings,
    queryFn: ({ signal }) => readSettings(signal),
    select: selectionOf,
    staleTime: STALE_MS,
    enabled: useBackendReachable(),
  });
