import { FASTER_WHISPER_ENGINES, modelsForEngine, selectableAsrModel } from '#page/lib/models/catalogue.ts';
import type { EngineBackend, EngineFamilyState } from '#shared/wire/engines.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';

/** The families whose engines the backend lists together, each with the models that it runs. */
export type EngineFamily = 'tts' | 'asr';

interface ModelChoice {
  /** What selects the model. */
  id: string;
  /** What the backend may call it while it is in use. */
  keys: readonly string[];
}

/** How a model is chosen on an engine; undefined when the engine decides by itself. */
export function modelChoice(
  family: EngineFamily,
  { id: engineId, curated_models }: EngineBackend,
  { repo_id }: CatalogueModel,
): ModelChoice | undefined {
  const pick = curated_models?.find((one) => one.repo_id === repo_id);
  if (pick) return { id: pick.key, keys: [pick.key, repo_id] };
  if (family === 'asr' && FASTER_WHISPER_ENGINES.has(engineId) && selectableAsrModel(repo_id))
    return { id: repo_id, keys: [repo_id] };
  return undefined;
}

export const linkedModels = ({ id, curated_models }: EngineBackend, models: readonly CatalogueModel[]) =>
  modelsForEngine(id, models, curated_models);

/** The name of the model in use, as people know it. */
export function activeModelName(
  { active_model }: EngineFamilyState,
  { curated_models }: EngineBackend,
  models: readonly CatalogueModel[],
): string | undefined {
  const repo = curated_models?.find(({ key }) => key === active_model)?.repo_id ?? active_model;
  return models.find(({ repo_id }) => repo_id === active_model || repo_id === repo)?.label ?? active_model ?? undefined;
}
