import { runTool } from '../media/run.ts';
import type { Loudness } from './order.ts';

interface Target {
  /** What ffmpeg measures it with, and how it tells the result. */
  meter: string;
  told: RegExp;
  /** In decibels. The peak leaves room for what compression adds to it. */
  level: number;
  peak: number;
}

const TARGETS: Record<Exclude<Loudness, 'off'>, Target> = {
  // Between -23 and -18 dB on average, with peaks below -3 dB.
  acx: { meter: 'volumedetect', told: /mean_volume: (-?[\d.]+) dB/, level: -20, peak: -5.5 },
  // -16 LUFS with true peaks below -1 dB; one channel comes out of two loudspeakers.
  podcast: { meter: 'ebur128=dualmono=true:framelog=verbose', told: /I:\s+(-?[\d.]+) LUFS/, level: -16, peak: -3 },
};

/** The filter that brings a sound to its loudness, from a list of its parts. */
export async function loudnessFilter(
  loudness: Loudness,
  input: readonly string[],
  run: { signal: AbortSignal; seconds: number },
): Promise<string | undefined> {
  if (loudness === 'off') return undefined;
  const { meter, told, level, peak } = TARGETS[loudness];
  const args = ['-hide_banner', '-nostdin', '-nostats', ...input, '-af', meter, '-f', 'null', '-'];
  const { errors } = await runTool('ffmpeg', args, run);
  const measured = Number(told.exec(errors)?.[1]);
  // Silence has no loudness.
  if (!Number.isFinite(measured) || measured < -60) return undefined;
  const limit = (10 ** (peak / 20)).toFixed(4);
  return `volume=${(level - measured).toFixed(2)}dB,alimiter=level=disabled:attack=5:release=50:limit=${limit}`;
}
