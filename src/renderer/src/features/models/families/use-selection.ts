import type { QueryKey } from '@tanstack/react-query';
import { ApiError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { selectEngine, tellSelection } from '#page/lib/engines/select-engine.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { announceModelLicenceRequired, modelLicenceRequirements } from '#page/lib/models/model-licence.ts';
import { missingModelOf } from '#page/lib/models/missing-model.ts';
import { useResolvedLicenceError } from '#page/lib/models/resolved-licence.ts';
import type { EngineSelectionResult } from '#shared/wire/engines.ts';

/**
 * Chooses an engine or a model, one at a time. What the choice changes is read again before the notice tells of it. A
 * failure stays until it is put away, or until the terms that it was about are accepted.
 */
export function useSelection(invalidate: readonly QueryKey[]) {
  const { run, busy, failure, dismiss } = useOneAction();
  useResolvedLicenceError(failure?.error, dismiss);

  const choose = (request: () => Promise<EngineSelectionResult>) =>
    run(async () => {
      const result = await request();
      await Promise.all(invalidate.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
      tellSelection(result);
    });

  const payload = failure?.error instanceof ApiError ? failure.error.payload : undefined;
  return {
    busy,
    failed: failure?.reason ?? null,
    /** Asks once more for the terms that the choice was refused for. */
    askForTerms: modelLicenceRequirements(payload) ? () => void announceModelLicenceRequired(payload) : undefined,
    /** The model without which the chosen engine can do nothing. */
    missingModel: missingModelOf(failure?.error)?.repo_id,
    clearFailure: dismiss,
    run: choose,
  };
}

const CHANGED = [queryKeys.engines, queryKeys.loadedModels, queryKeys.modelStatus, queryKeys.performanceProfile];
const CHANGED_BY_LLM = [...CHANGED, queryKeys.llmSkills, queryKeys.translationEngines, queryKeys.dictationRefinement];

/** The same for the families whose engines the backend lists together. */
export function useEngineSelect(family: 'tts' | 'asr' | 'llm') {
  const selection = useSelection(family === 'llm' ? CHANGED_BY_LLM : CHANGED);
  return {
    ...selection,
    select: (engineId: string, modelId?: string) => selection.run(() => selectEngine(family, engineId, modelId)),
  };
}

export type EngineSelect = ReturnType<typeof useEngineSelect>;
