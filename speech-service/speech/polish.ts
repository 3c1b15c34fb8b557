import { leveler } from '../sound/leveling.ts';

const QUIET = 0.004;
const BEFORE_S = 0.05;
const AFTER_S = 0.25;
const FADE_S = 0.01;

/** Brings quiet and loud words nearer to each other and leaves no long silence at the ends. */
export function polish(samples: Float32Array, sampleRate: number) {
  const first = samples.findIndex((sample) => Math.abs(sample) > QUIET);
  if (first < 0) return samples;
  const last = samples.findLastIndex((sample) => Math.abs(sample) > QUIET);
  const kept = samples.slice(
    Math.max(0, first - Math.round(BEFORE_S * sampleRate)),
    last + Math.round(AFTER_S * sampleRate),
  );
  leveler(sampleRate)(kept);
  const fade = Math.min(Math.round(FADE_S * sampleRate), kept.length >> 1);
  for (let i = 0; i < fade; i++) {
    kept[i] = (kept[i]! * i) / fade;
    const end = kept.length - 1 - i;
    kept[end] = (kept[end]! * i) / fade;
  }
  return kept;
}
