import * as v from 'valibot';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { readKept, soundEntries, soundValues } from '#shared/utils/stored.ts';
import { samplingStepFloor } from './sampling-steps.ts';

const amount = v.pipe(v.number(), v.finite(), v.gtValue(0));

/** How long one finished take needed. */
const sample = v.object({
  chars: amount,
  audioSeconds: amount,
  renderSeconds: amount,
  steps: amount,
  /** Milliseconds since 1970. */
  at: v.number(),
});
export type RenderSample = v.InferOutput<typeof sample>;

export interface RenderEstimate {
  renderSeconds: number;
  audioSeconds: number;
}

export interface FasterPlan {
  from: number;
  to: number;
  renderSeconds: number;
}

type Samples = readonly RenderSample[];

export const RENDER_SPEED_STORAGE_KEY = 'ondrelle.render-speed.v1';
const SAMPLES_PER_KEY = 12;
const MAX_KEYS = 24;
/** Shorter takes say more about starting than about speaking. */
const MIN_CHARS = 20;
/** What a take costs whatever its number of steps, in steps; until two numbers were tried. */
const PRIOR_FIXED_STEPS = 4;

export const speedKey = (engineId: string, device: string | null | undefined): string =>
  `${engineId}|${device || 'auto'}`;

const isSample = (value: RenderSample) => v.is(sample, value);
const samplesByKey = soundValues(soundEntries(sample));
const readAll = () => readKept(samplesByKey, readStored(RENDER_SPEED_STORAGE_KEY));

export const readRenderSamples = (key: string): RenderSample[] => readAll()[key] ?? [];

export function recordRenderSample(key: string, taken: RenderSample): void {
  if (!isSample(taken) || taken.chars < MIN_CHARS) return;
  const { [key]: earlier = [], ...others } = readAll();
  const all = { ...others, [key]: [...earlier, taken].slice(-SAMPLES_PER_KEY) };
  writeStored(RENDER_SPEED_STORAGE_KEY, JSON.stringify(Object.fromEntries(Object.entries(all).slice(-MAX_KEYS))));
}

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((one, other) => one - other);
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

const usable = (samples: Samples) => samples.filter((one) => isSample(one) && one.chars >= MIN_CHARS);

/** The seconds for each character, as `a + b × steps`. */
export function fitRenderSpeed(samples: Samples): { a: number; b: number } | null {
  const known = usable(samples);
  if (known.length === 0) return null;
  const costs = new Map<number, number[]>();
  for (const { steps, renderSeconds, chars } of known)
    costs.set(steps, [...(costs.get(steps) ?? []), renderSeconds / chars]);
  const points = [...costs].map(([steps, list]) => ({ steps, cost: median(list), count: list.length }));

  const middle = mean(points.map(({ steps }) => steps));
  const usual = mean(points.map(({ cost }) => cost));
  const spread = points.reduce((sum, { steps }) => sum + (steps - middle) ** 2, 0);
  const slope = points.reduce((sum, { steps, cost }) => sum + (steps - middle) * (cost - usual), 0) / spread;
  if (slope > 0) return { a: Math.max(0, usual - slope * middle), b: slope };

  // One number of steps, or times that contradict each other: rest on what was measured most.
  const most = Math.max(...points.map(({ count }) => count));
  const candidates = points.filter(({ count }) => count === most);
  const anchor = candidates.find(({ steps }) => steps === known.at(-1)!.steps) ?? candidates[0]!;
  const b = anchor.cost / (anchor.steps + PRIOR_FIXED_STEPS);
  return { a: PRIOR_FIXED_STEPS * b, b };
}

export function estimateRender(samples: Samples, chars: number, steps: number): RenderEstimate | null {
  const fit = fitRenderSpeed(samples);
  if (!fit || chars <= 0) return null;
  return {
    renderSeconds: chars * (fit.a + fit.b * steps),
    audioSeconds: chars * median(usable(samples).map((sample) => sample.audioSeconds / sample.chars)),
  };
}

export const isSlowRender = ({ renderSeconds, audioSeconds }: RenderEstimate): boolean =>
  renderSeconds >= 45 || (renderSeconds >= 15 && renderSeconds >= 3 * audioSeconds);

/** Ever fewer steps, each half of those before, down to the engine's floor. */
export function stepLadder(engineId: string | null | undefined, steps: number): number[] {
  const floor = samplingStepFloor(engineId);
  const rungs: number[] = [];
  if (floor === null) return rungs;
  for (let rung = steps; rung > floor; rungs.push(rung)) rung = Math.max(floor, Math.floor(rung / 2));
  return rungs;
}

/** The mildest reduction that makes a slow take bearable; null when none is worth it. */
export function fasterPlan(
  engineId: string,
  steps: number,
  samples: Samples,
  chars: number,
  /** The seconds that the take has really taken, if it is made. */
  taken?: number,
): FasterPlan | null {
  const usual = estimateRender(samples, chars, steps);
  if (!usual) return null;
  // Long texts are spoken faster than short ones: what was measured of this one counts more than the others.
  const pace = taken === undefined ? 1 : taken / usual.renderSeconds;
  const at = (count: number) => {
    const estimate = estimateRender(samples, chars, count)!;
    return { ...estimate, renderSeconds: pace * estimate.renderSeconds };
  };
  const rungs = stepLadder(engineId, steps).map((to) => ({ to, estimate: at(to) }));
  const choice = rungs.find(({ estimate }) => !isSlowRender(estimate)) ?? rungs.at(-1);
  if (!choice) return null;
  const now = at(steps).renderSeconds;
  const { renderSeconds } = choice.estimate;
  const saving = now - renderSeconds;
  return saving < 5 || saving < 0.25 * now ? null : { from: steps, to: choice.to, renderSeconds };
}
