import { SUPERTONIC_ENGINE, TIERED_ENGINES } from '#shared/utils/models-and-engines.ts';

interface Sampling {
  min: number;
  max: number;
  /** Its best quality, and what it does unless told otherwise. */
  best: number;
  /** The fewest that are ever proposed to save time. */
  floor: number;
}

const diffusion: Sampling = { min: 8, max: 64, best: 32, floor: 8 };

/** The engines that take a number of refinement steps; all others manage that by themselves. */
export const SAMPLING: Readonly<Record<string, Sampling>> = {
  ...Object.fromEntries(TIERED_ENGINES.map((id) => [id, diffusion])),
  [SUPERTONIC_ENGINE]: { min: 5, max: 12, best: 12, floor: 5 },
};

const STEPS_OF_OTHER_ENGINES = 16;

type EngineId = string | null | undefined;

const samplingOf = (engineId: EngineId) =>
  engineId && Object.hasOwn(SAMPLING, engineId) ? SAMPLING[engineId] : undefined;

export function samplingStepRange(engineId: EngineId): { min: number; max: number } | null {
  const sampling = samplingOf(engineId);
  return sampling ? { min: sampling.min, max: sampling.max } : null;
}

export const bestSamplingSteps = (engineId: EngineId): number | null => samplingOf(engineId)?.best ?? null;
export const samplingStepFloor = (engineId: EngineId): number | null => samplingOf(engineId)?.floor ?? null;

/** The steps to send; null asks for the best quality. */
export function effectiveSamplingSteps(steps: number | null, engineId: EngineId): number {
  const sampling = samplingOf(engineId);
  if (!sampling) return steps ?? STEPS_OF_OTHER_ENGINES;
  return steps === null ? sampling.best : Math.min(sampling.max, Math.max(sampling.min, steps));
}

export function belowBestQuality(steps: number | null, engineId: EngineId): boolean {
  const best = bestSamplingSteps(engineId);
  return best !== null && effectiveSamplingSteps(steps, engineId) < best;
}
