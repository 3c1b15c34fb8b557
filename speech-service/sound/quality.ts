/*
 * Each step of a take gets at most one kind of warning, and neighbouring steps of the same kind
 * grow into one stretch. Length is judged only after that, since a single step never lasts as long
 * as a silence has to. If too many stretches remain, the earliest are kept and the report says so.
 */
import type { AudioQualityReport, AudioWarning } from '#shared/wire/takes.ts';

/** Looks through a take in steps of a tenth of a second and names what a listener may notice. */

const STEP_S = 0.1;
const MOST_WARNINGS = 100;
/** A natural pause is no fault; neither is a short swell. */
const LASTING_S: Partial<Record<AudioWarning['kind'], number>> = { silence: 1.5, quiet: 1, loud: 0.5 };

export function inspectSamples(samples: Float32Array, sampleRate: number): AudioQualityReport {
  const seconds = samples.length / sampleRate;
  if (samples.length === 0) return { truncated: false, warnings: [{ start: 0, end: 0, kind: 'empty' }] };
  const warnings: AudioWarning[] = [];
  const step = Math.round(sampleRate * STEP_S);
  for (let at = 0; at < samples.length; at += step) {
    const kind = kindOf(samples.subarray(at, at + step));
    const start = at / sampleRate;
    const end = Math.min(seconds, (at + step) / sampleRate);
    const last = warnings.at(-1);
    if (!kind) continue;
    if (last?.kind === kind && start - last.end < 0.01) last.end = end;
    else warnings.push({ start, end, kind });
  }
  // The slack absorbs rounding: 0.7 - 0.2 comes out slightly under 0.5, which would lose a loud
  // stretch of five steps.
  const lasting = warnings.filter(({ start, end, kind }) => end - start >= (LASTING_S[kind] ?? 0) - 0.01);
  return { truncated: lasting.length > MOST_WARNINGS, warnings: lasting.slice(0, MOST_WARNINGS) };
}

function kindOf(part: Float32Array): AudioWarning['kind'] | undefined {
  let energy = 0;
  let full = 0;
  for (const sample of part) {
    // With NaN in the sum every comparison of `level` below would be false, and the part could
    // pass without a warning.
    if (!Number.isFinite(sample)) return 'invalid';
    energy += sample * sample;
    if (Math.abs(sample) >= 0.999) full++;
  }
  const level = Math.sqrt(energy / part.length);
  if (full >= 3) return 'clipping';
  if (level < 0.0005) return 'silence';
  if (level < 0.005) return 'quiet';
  return level > 0.5 ? 'loud' : undefined;
}
