/*
 * Joins the readings about engines and models into rows, a health verdict and a map of refreshing
 * flags. Activity counts and active batch jobs come first, because together they decide busy,
 * which sets how often the loaded models are polled and triggers a refresh when work ends. The
 * collected readings then go to describeEngineRows and resolveRuntimeHealth.
 */
import { useEffect } from 'react';
import type { BatchJob } from '#shared/wire/batch.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useAppActivities } from '#page/lib/backend/activities.ts';
import { useActiveBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import {
  batchStatusPollMs,
  IDLE_STATUS_POLL_MS,
  loadedModelsPollMs,
  relaxWhenBackendBusy,
} from '#page/lib/backend/poll.ts';
import { useDictationSelection } from '#page/lib/dictation/dictation-selection.ts';
import { useDiarisationStatus } from '#page/lib/engines/diarisation.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { useTranslationEngines } from '#page/lib/engines/translation-engines.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { useLoadedModels } from '#page/lib/models/loaded-models.ts';
import { useModelStatus } from '#page/lib/models/model-status.ts';
import { describeEngineRows, type EngineReadings } from './engine-rows.ts';
import { resolveRuntimeHealth } from './runtime-health.ts';

/**
 * Jobs that aren't running, or have no stage yet, add nothing, and two jobs in the same stage
 * leave one entry.
 */
const stagesOf = (jobs: readonly BatchJob[]) =>
  new Set(jobs.flatMap(({ status, progress }) => (status === 'running' && progress?.stage ? [progress.stage] : [])));

/** What the work has left in memory would else be learnt only with the next slow reading. */
function useRefreshAfterWork(busy: boolean): void {
  // The work is done in the cleanup, which runs when busy turns false and also when the component
  // goes away while still busy.
  useEffect(() => {
    if (!busy) return;
    return () => {
      for (const queryKey of [queryKeys.modelStatus, queryKeys.loadedModels])
        void queryClient.invalidateQueries({ queryKey });
    };
  }, [busy]);
}

/** Everything that the navigation's foot tells of the engines. It asks quickly while work runs, and else hardly. */
export function useEngineRows() {
  const { t } = useTranslation();
  const activities = useAppActivities();
  // Counts are added over all kinds of activity: 1 of one and 2 of another give 3.
  const working = Object.values(activities).reduce((sum, count) => sum + count, 0);
  const { data: jobs = [] } = useActiveBatchJobs(batchStatusPollMs);
  // A listed batch job counts as work even when it isn't running, whereas stagesOf looks at
  // running ones only.
  const busy = working > 0 || jobs.length > 0;
  useRefreshAfterWork(busy);

  // The check with satisfies keeps the full query types, so isFetching and data can still be read
  // below.
  const readings = {
    engines: useEngines(),
    model: useModelStatus(working),
    translation: useTranslationEngines(),
    dictation: useDictationSelection(),
    catalogue: useModelCatalogue(),
    diarisation: useDiarisationStatus({ pollMs: () => relaxWhenBackendBusy(IDLE_STATUS_POLL_MS) }),
    loaded: useLoadedModels({ pollMs: () => loadedModelsPollMs(busy) }).data ?? [],
    activities,
    batchStages: stagesOf(jobs),
  } satisfies EngineReadings;

  // The flags for tts, asr and llm come from the same query and so rise and fall together.
  return {
    rows: describeEngineRows(readings, { loading: t('preferences.loading'), inactive: t('engineSidebar.inactive') }),
    health: resolveRuntimeHealth(readings.engines, readings.model, readings.catalogue.data),
    refreshing: {
      tts: readings.engines.isFetching,
      asr: readings.engines.isFetching,
      llm: readings.engines.isFetching,
      translation: readings.translation.isFetching,
      dictation: readings.dictation.isFetching,
      diarisation: readings.diarisation.isFetching,
    },
  };
}
