/*
 * Polls the backend's model status until the signal aborts, putting each answer in the query cache
 * and telling the caller a reduced form of it.
 */
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import type { ModelStatus } from '#shared/wire/models.ts';
import * as modelRoutes from '#shared/wire/routes/model.ts';

const POLL_MS = 750;

const STAGES = ['downloading', 'importing', 'loading_weights', 'loading_asr', 'compiling'] as const;
export type ModelStage = (typeof STAGES)[number];

export interface ModelLoad {
  loading: boolean;
  modelStage: ModelStage | null;
  modelProgress: number | null;
}

export function readModelLoad({ status, loading, sub_stage, progress }: ModelStatus): ModelLoad {
  // A stage outside `STAGES` becomes null, and progress is held to 0–100: 130 gives 100, while a
  // missing number stays null, not 0.
  return {
    loading: loading === true || status === 'loading',
    modelStage: STAGES.find((stage) => stage === sub_stage) ?? null,
    modelProgress: typeof progress === 'number' ? Math.min(100, Math.max(0, progress)) : null,
  };
}

/** Asks how the model does until the signal; one question at a time. */
export async function followModel(signal: AbortSignal, tell: (load: ModelLoad) => void): Promise<void> {
  while (!signal.aborted) {
    try {
      const status = await apiJson(modelRoutes.status, { signal });
      queryClient.setQueryData(queryKeys.modelStatus, status);
      // The signal may have aborted while the answer was on its way; the cache still takes it, the
      // caller no longer hears.
      if (!signal.aborted) tell(readModelLoad(status));
    } catch {
      // The take itself will tell if the backend is gone.
    }
    // Failed questions wait too, so an unreachable backend isn't asked without pause.
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
  }
}
