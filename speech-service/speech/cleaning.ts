import type { Stretch } from './detector.ts';

const MARGIN_S = 0.2;
const PEAK = 0.7;

/** A recording without the silence around the speech, at an even level. */
export function clean(samples: Float32Array, sampleRate: number, stretches: readonly Stretch[]) {
  const first = stretches[0];
  const last = stretches.at(-1);
  const kept =
    first && last
      ? samples.slice(
          Math.max(0, Math.round((first.start - MARGIN_S) * sampleRate)),
          Math.round((last.end + MARGIN_S) * sampleRate),
        )
      : samples.slice();
  let peak = 0;
  for (const sample of kept) peak = Math.max(peak, Math.abs(sample));
  // Near silence would only become loud noise.
  if (peak > 0.01) for (let i = 0; i < kept.length; i++) kept[i] = ((kept[i] ?? 0) * PEAK) / peak;
  return kept;
}
