import { FIRST_ENGINE } from '#shared/utils/models-and-engines.ts';
import { engineFamilyState, type EngineList } from '#page/lib/engines/engines.ts';
import { modelMissing } from '#page/lib/models/catalogue.ts';
import type { ModelCatalogue, ModelStatus } from '#shared/wire/models.ts';

export type RuntimeHealth = 'checking' | 'unavailable' | 'loading' | 'ready';

/** Of a query: its first answer is on its way, or it has failed. */
export interface Reading<Data> {
  data: Data | undefined;
  isLoading: boolean;
  isError: boolean;
}

/** The only engine of which the model's state speaks. */
export const MODEL_STATUS_ENGINE = FIRST_ENGINE;

export const hasModelFailed = ({ data, isError }: Reading<ModelStatus>): boolean =>
  isError || data?.sub_stage === 'error' || Boolean(data?.error);

/** Whether speech can be made, in one word. */
export function resolveRuntimeHealth(
  engines: Reading<EngineList>,
  model: Reading<ModelStatus>,
  catalogue: ModelCatalogue | undefined,
): RuntimeHealth {
  if (engines.isLoading && !engines.data) return 'checking';
  const tts = engines.isError ? undefined : engineFamilyState(engines.data, 'tts');
  const active = tts?.backends.find(({ id }) => id === tts.active);
  if (!active?.available || modelMissing(catalogue, tts?.active_model ?? '')) return 'unavailable';
  if (active.id !== MODEL_STATUS_ENGINE) return 'ready';
  if (model.isError) return 'unavailable';
  if (model.isLoading) return 'checking';
  if (model.data?.status === 'loading') return 'loading';
  return hasModelFailed(model) ? 'unavailable' : 'ready';
}
