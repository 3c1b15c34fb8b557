import {
  DEDIRARUR,
  MLX_WHISPER_LARGE,
  NLLB,
  SHERPA_PARAKEET,
  SHERPA_TINY,
  WHISPER_BASE,
  WHISPER_LARGE,
  WHISPER_TURBO,
} from '#shared/utils/models-and-engines.ts';
import type { CatalogueModel, ModelFamily } from '#shared/wire/models.ts';
import { performanceTiers, type PerformanceTier } from '#shared/wire/performance.ts';
import { isModelFamily } from './families.ts';
import { figure } from '../format/figure.ts';

const bestModels = [DEDIRARUR, WHISPER_LARGE, SHERPA_TINY, SHERPA_PARAKEET, NLLB];

/** The models that each tier is made for. */
export const performancePackRepos: Readonly<Record<PerformanceTier, readonly string[]>> = {
  fast: [DEDIRARUR, WHISPER_BASE, SHERPA_TINY],
  balanced: [DEDIRARUR, WHISPER_TURBO, SHERPA_TINY, SHERPA_PARAKEET],
  quality: bestModels,
  max: bestModels,
};

/** The same model, faster on the machines that can run it. */
const acceleratedVariants = new Map([[WHISPER_LARGE, MLX_WHISPER_LARGE]]);

export interface PerformanceModelPack {
  tier: PerformanceTier;
  models: CatalogueModel[];
  missing: CatalogueModel[];
  totalGb: number;
  downloadGb: number;
}

const sizeOf = (models: readonly CatalogueModel[]) => models.reduce((sum, { size_gb = 0 }) => sum + size_gb, 0);

export function resolvePerformanceModelPack(
  models: readonly CatalogueModel[],
  tier: PerformanceTier,
): PerformanceModelPack {
  // What isn't known to run here is never downloaded.
  const usable = new Map(models.filter(({ supported }) => supported === true).map((model) => [model.repo_id, model]));
  const pack = performancePackRepos[tier]
    .map((repoId) => usable.get(acceleratedVariants.get(repoId) ?? '') ?? usable.get(repoId))
    .filter((model) => model !== undefined);
  const missing = pack.filter(({ installed }) => installed !== true);
  return { tier, models: pack, missing, totalGb: sizeOf(pack), downloadGb: sizeOf(missing) };
}

const STANDARD_HEADROOM_GB = 10;

/** All the figures of a download that doesn't fit, so that a warning never seems to contradict itself. */
export interface DiskShortfall {
  need: string;
  headroom: number;
  total: string;
  free: number;
}

/** Why the backend would refuse the download for lack of space; nothing when it fits or the space is unknown. */
export function modelDiskShortfall(
  downloadGb: number,
  freeGb: number | null | undefined,
  headroomGb?: number | null,
): DiskShortfall | undefined {
  const headroom = headroomGb ?? STANDARD_HEADROOM_GB;
  const total = downloadGb + headroom;
  if (typeof freeGb !== 'number' || !(downloadGb > 0) || total <= freeGb) return undefined;
  return { need: figure(downloadGb, 1), headroom, total: figure(total, 1), free: freeGb };
}

/** The best tier that the machine manages without a model that the backend doesn't recommend for it. */
export function recommendedTier(models: readonly CatalogueModel[], most: PerformanceTier): PerformanceTier {
  const isRecommended = (tier: PerformanceTier) =>
    resolvePerformanceModelPack(models, tier).models.every(({ curated, required }) => curated || required);
  return performanceTiers.slice(0, performanceTiers.indexOf(most) + 1).findLast(isRecommended) ?? most;
}

/** The best tier up to the preferred one whose models fit on the disk; the smallest when none does. */
export function largestFittingTier(
  models: readonly CatalogueModel[],
  preferred: PerformanceTier,
  freeGb: number | null | undefined,
  headroomGb?: number | null,
): PerformanceTier {
  const fits = (tier: PerformanceTier) =>
    !modelDiskShortfall(resolvePerformanceModelPack(models, tier).downloadGb, freeGb, headroomGb);
  return performanceTiers.slice(0, performanceTiers.indexOf(preferred) + 1).findLast(fits) ?? 'fast';
}

/** The family whose name and icon a model of a pack bears. */
export function packModelFamily({ dictation_id, families, role }: CatalogueModel): ModelFamily {
  if (dictation_id) return 'dictation';
  const named = families?.find(isModelFamily);
  if (named) return named;
  const lower = role.toLowerCase();
  return lower === 'translation' || lower === 'tts' ? lower : 'asr';
}
