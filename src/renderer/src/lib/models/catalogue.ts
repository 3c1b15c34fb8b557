import { useQuery } from '@tanstack/react-query';
import {
  ISOLATED_WHISPER_ENGINE,
  NLLB,
  PYANNOTE,
  SORTFORMER,
  SORTFORMER_WEIGHTS,
  WHISPER_ENGINE,
  WHISPER_TURBO,
} from '#shared/utils/models-and-engines.ts';
import type { CatalogueModel, ModelCatalogue } from '#shared/wire/models.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';
import { apiJson } from '../api/client.ts';
import { notJson, usableEntries } from '../api/usable-answer.ts';
import { relaxWhenBackendBusy } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';
import { queryKeys } from '../api/query-keys.ts';

const CATALOGUE_STALE_MS = 30_000;
const CATALOGUE_POLL_WHILE_WAITING_MS = 15_000;

export async function fetchModelCatalogue(signal?: AbortSignal): Promise<ModelCatalogue> {
  const catalogue = await apiJson(modelRoutes.list, signal && { signal }).catch(notJson);
  const models = usableEntries<CatalogueModel>(catalogue?.models, 'repo_id');
  return {
    ...catalogue,
    models: models.map((model) => ({ ...model, label: model.label || model.repo_id, role: model.role || '' })),
  };
}

interface CatalogueOptions {
  /** Reads it again and again for as long as this holds, for screens that wait for a model. */
  pollWhile?: (catalogue?: ModelCatalogue) => boolean;
  /** False for who uses what others have read and never asks for it. */
  enabled?: boolean;
}

export function useModelCatalogue({ pollWhile, enabled = true }: CatalogueOptions = {}) {
  return useQuery({
    queryKey: queryKeys.modelCatalogue,
    queryFn: ({ signal }) => fetchModelCatalogue(signal),
    staleTime: CATALOGUE_STALE_MS,
    enabled: useBackendReachable() && enabled,
    refetchInterval: ({ state }) =>
      pollWhile?.(state.data) ? relaxWhenBackendBusy(CATALOGUE_POLL_WHILE_WAITING_MS) : false,
  });
}

/** A model that the catalogue doesn't know is nobody's to miss. */
export function modelMissing(catalogue: ModelCatalogue | undefined, repoId: string): boolean {
  const model = catalogue?.models.find(({ repo_id }) => repo_id === repoId);
  return model !== undefined && (!model.installed || model.incomplete === true);
}

const isDiarisation = ({ role, families }: CatalogueModel) =>
  /^diari[sz]ation$/i.test(role) || families?.includes('diarisation') === true;

/** The models that belong on a family's page, in the catalogue's order. */
export function familyModels(models: readonly CatalogueModel[] | undefined, family: string): CatalogueModel[] {
  return (models ?? []).filter((model) => {
    if (family === 'dictation') return Boolean(model.dictation_id);
    if (family === 'diarisation') return isDiarisation(model);
    return model.role.toLowerCase() === family && !model.dictation_id;
  });
}

/** Engines whose models the catalogue lists without naming them. */
export const ENGINE_MODEL_ALIASES: Readonly<Record<string, readonly string[]>> = {
  nllb: [NLLB],
  pyannote: [PYANNOTE],
  [SORTFORMER]: [SORTFORMER_WEIGHTS],
};

/** The models that an engine runs: its own picks in their order, then the others in the catalogue's. */
export function modelsForEngine(
  engineId: string,
  models: readonly CatalogueModel[],
  curated: readonly { repo_id: string }[] = [],
): CatalogueModel[] {
  const picks = curated.map(({ repo_id }) => repo_id);
  const aliases = Object.hasOwn(ENGINE_MODEL_ALIASES, engineId) ? ENGINE_MODEL_ALIASES[engineId] : undefined;
  const linked = models.filter(
    ({ repo_id, engines }) => engines?.includes(engineId) || aliases?.includes(repo_id) || picks.includes(repo_id),
  );
  const place = ({ repo_id }: CatalogueModel) => (picks.includes(repo_id) ? picks.indexOf(repo_id) : picks.length);
  return linked.toSorted((one, other) => place(one) - place(other));
}

export const unclaimedModels = (models: readonly CatalogueModel[], claimed: Iterable<string>): CatalogueModel[] => {
  const taken = new Set(claimed);
  return models.filter(({ repo_id }) => !taken.has(repo_id));
};

/** The speech-to-text engines whose model can be chosen. */
export const FASTER_WHISPER_ENGINES: ReadonlySet<string> = new Set([WHISPER_ENGINE, ISOLATED_WHISPER_ENGINE]);

export const selectableAsrModel = (repoId: string): boolean =>
  repoId.startsWith('Systran/faster-') || repoId === WHISPER_TURBO;
