import { queryOptions, useQuery } from '@tanstack/react-query';
import type { DictationPrefs, DictationModel, DictationModels } from '#shared/wire/dictation.ts';
import * as dictationRoutes from '#shared/wire/routes/dictation.ts';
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

export const dictationPrefsQuery = queryOptions({
  queryKey: queryKeys.dictationPrefs,
  queryFn: ({ signal }) => apiJson(dictationRoutes.prefs, { signal }),
});
const modelsQuery = queryOptions({
  queryKey: queryKeys.dictationModels,
  queryFn: ({ signal }) => apiJson(dictationRoutes.models, { signal }),
});

function selectionOf({ engine_available: available, models, ...prefs }: DictationSettings): DictationSelection {
  return { ...prefs, available, model: models.find(({ id }) => id === prefs.model_id) };
}

/** Whatever shows these settings or acts by them, like the dictation key, follows at once. */
export async function changeDictation(prefs: Partial<DictationPrefs>): Promise<void> {
  await apiJson(dictationRoutes.changePrefs, { json: prefs });
  await queryClient.invalidateQueries({ queryKey: queryKeys.dictationPrefs });
}

/** How dictation is set, with all the models that it could use. */
export function useDictationSettings({ staleTime = 0 } = {}) {
  const enabled = useBackendReachable();
  const prefs = useQuery({ ...dictationPrefsQuery, staleTime, enabled });
  const models = useQuery({ ...modelsQuery, staleTime, enabled });
  const error = prefs.error ?? models.error;
  const data: DictationSettings | undefined = prefs.data && models.data && { ...prefs.data, ...models.data };
  return {
    data,
    error,
    isError: error !== null,
    isPending: !data && !error,
    isLoading: prefs.isLoading || models.isLoading,
    // The preferences are read all the time.
    isFetching: models.isFetching,
    refetch: () => Promise.all([prefs.refetch(), models.refetch()]),
  };
}

/** How dictation is set, and the model that it uses; none when the chosen one is unknown. */
export function useDictationSelection() {
  const { data, ...reading } = useDictationSettings({ staleTime: STALE_MS });
  return { ...reading, data: data && selectionOf(data) };
}
