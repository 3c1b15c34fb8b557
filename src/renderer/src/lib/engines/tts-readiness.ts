/*
 * Tells whether speech can be made now, and otherwise names the first obstacle. The checks go from
 * the backend over the engine to its model, as each later one means something only when the
 * earlier ones have passed.
 */
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';
import { modelMissing, useModelCatalogue } from '../models/catalogue.ts';
import { engineFamilyState, isPresetOnly, useEngines } from './engines.ts';

/** What keeps speech from being made; null: nothing does. */
export type TtsReadiness = 'loading' | 'engine' | 'cloning' | null;

export function useTtsReadiness(operation: 'tts' | 'clone' = 'tts'): TtsReadiness {
  const reachable = useBackendReachable();
  const engines = useEngines();
  const tts = engineFamilyState(engines.data, 'tts');
  const model = tts?.active_model;
  // Polls while the active model is missing, so that its arrival is noticed without a reload.
  const catalogue = useModelCatalogue({ pollWhile: (data) => Boolean(model) && modelMissing(data, model ?? '') });

  if (!reachable || engines.isLoading) return 'loading';
  if (engines.isError || !tts?.active || !engines.activeTtsReady) return 'engine';
  // An engine with only preset voices passes, since those are offered in place of a clone.
  if (operation === 'clone' && engines.activeTts?.supports_cloning === false && !isPresetOnly(engines.activeTts))
    return 'cloning';
  // Without a named model there is nothing to look up, so a catalogue still loading doesn't hold
  // this up.
  if (!model) return null;
  if (catalogue.isLoading) return 'loading';
  return modelMissing(catalogue.data, model) ? 'engine' : null;
}

/** For whoever changed what it depends on. */
export const refreshReadiness = () =>
  Promise.all(
    [queryKeys.modelInstallJobs, queryKeys.modelCatalogue, queryKeys.modelRecommendations, queryKeys.engines].map(
      (queryKey) => queryClient.invalidateQueries({ queryKey }),
    ),
  );
