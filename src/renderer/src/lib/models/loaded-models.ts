/*
 * Lists the models that the backend holds in memory and unloads one on request. The list is polled
 * while the backend is reachable; unloadModel leaves the cache alone, so refreshAfterUnload has to
 * follow it for the change to show at once.
 */
import { useQuery } from '@tanstack/react-query';
import * as v from 'valibot';
import { anyRecord } from '#shared/utils/stored.ts';
import type { LoadedModel } from '#shared/wire/models.ts';
import * as modelRoutes from '#shared/wire/routes/model.ts';
import { tr } from '../../i18n/index.ts';
import { apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { notJson, unusableAnswer, usableEntries } from '../api/usable-answer.ts';
import { useBackendReachable } from '../backend/status.ts';

const STALE_MS = 5000;
const POLL_MS = 15_000;

interface LoadedModelsOptions {
  enabled?: boolean;
  /**
   * Replaces the fixed 15 seconds; as a function it can give another interval as things change.
   */
  pollMs?: () => number;
}

export const useLoadedModels = ({ enabled = true, pollMs }: LoadedModelsOptions = {}) =>
  useQuery({
    queryKey: queryKeys.loadedModels,
    async queryFn({ signal }) {
      const answer = await apiJson(modelRoutes.loaded, { signal }).catch(notJson);
      if (!v.is(anyRecord, answer)) throw unusableAnswer();
      // An answer without a list counts as no loaded models, not as a failure.
      return usableEntries<LoadedModel>(answer.models ?? [], 'id');
    },
    staleTime: STALE_MS,
    enabled: useBackendReachable() && enabled,
    refetchInterval: pollMs ?? POLL_MS,
  });

/** Frees the memory that a model holds; fails when the backend keeps it. */
export async function unloadModel({ id }: LoadedModel): Promise<void> {
  const { success, reason } = await apiJson(modelRoutes.unload, { path: { id } });
  // Only an explicit false is a failure: an answer that leaves out success passes.
  if (success === false) throw new Error(reason || tr('common.error'));
}

export const refreshAfterUnload = () =>
  Promise.all(
    [queryKeys.loadedModels, queryKeys.engines, queryKeys.modelStatus, queryKeys.deviceUsage].map((queryKey) =>
      queryClient.invalidateQueries({ queryKey }),
    ),
  );
